import type { SystemDialogs } from './dialogs.ts';
import { runMacScript } from './macScript.ts';

const split = (path: string | undefined) => {
  const at = path?.lastIndexOf('/') ?? -1;
  return at < 0
    ? { folder: '', name: path ?? '' }
    : { folder: path!.slice(0, at) || '/', name: path!.slice(at + 1) };
};

const extensionsOf = (filters: { extensions: string[] }[] = []) => {
  const all = filters.flatMap(({ extensions }) => extensions);
  return all.includes('*') ? [] : all;
};

const OPEN = `(app, { title, folder, types, multiple, folders }) => {
  const options = { withPrompt: title, multipleSelectionsAllowed: multiple };
  if (folder) options.defaultLocation = Path(folder);
  if (!folders && types.length > 0) options.ofType = types;
  return [].concat(folders ? app.chooseFolder(options) : app.chooseFile(options)).map(String);
}`;

const SAVE = `(app, { title, folder, name }) => {
  const options = { withPrompt: title, defaultName: name };
  if (folder) options.defaultLocation = Path(folder);
  return String(app.chooseFileName(options));
}`;

const MESSAGE = `(app, { title, text, buttons, usual, icon }) =>
  app.displayDialog(text, { withTitle: title, buttons, defaultButton: usual, withIcon: icon }).buttonReturned`;

/** Dismissed dialogs answer null. */
export const macDialogs: SystemDialogs = {
  async open({ title = '', defaultPath, filters, multiple = false, folder: folders = false }) {
    const { folder } = split(defaultPath);
    const types = extensionsOf(filters);
    return (await runMacScript<string[]>(OPEN, { title, folder, types, multiple, folders })) ?? [];
  },
  save: ({ title = '', defaultPath }) => runMacScript<string>(SAVE, { title, ...split(defaultPath) }),
  async message({ type, title, message, detail, buttons, defaultId, cancelId }) {
    const pressed = await runMacScript<string>(MESSAGE, {
      title,
      text: detail ? `${message}\n\n${detail}` : message,
      // macOS shows the last button in the place of the default one.
      buttons: [...buttons].reverse(),
      usual: buttons[defaultId],
      icon: { info: 'note', question: 'note', warning: 'caution', error: 'stop' }[type],
    });
    return pressed === null ? cancelId : buttons.indexOf(pressed);
  },
};
