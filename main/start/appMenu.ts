/*
 * Builds the application menu and keeps it in step with the recent projects. A click does no work
 * itself: it sends a command with its kind, and for a recent project its path, through the `send`
 * it was given. installAppMenu rebuilds the whole template at each change.
 */
import type { ProjectCommand } from '../../bridge/records/host.ts';
import type { MenuItem } from '../../desktop/types.ts';
import type { RecentProjects } from '../recent/recentProjects.ts';
import { fileName } from './launchArguments.ts';

type SendCommand = (command: ProjectCommand) => void;

const separator: MenuItem = { type: 'separator' };
/**
 * A dash stands for a separator: roles('about', '-', 'quit') gives three items.
 */
const roles = (...names: string[]): MenuItem[] => names.map((role) => (role === '-' ? separator : { role }));

export function fileMenu(recent: readonly string[], send: SendCommand): MenuItem {
  const entry = (label: string, accelerator: string, kind: 'new' | 'open' | 'save' | 'saveAs'): MenuItem => ({
    label,
    accelerator,
    click: () => send({ kind }),
  });
  // The label is only the file's name, so two projects may look alike; the click sends the full
  // path.
  const recentItems = recent.map((path) => ({
    label: fileName(path),
    click: () => send({ kind: 'openRecent', path }),
  }));
  return {
    label: 'File',
    submenu: [
      entry('New Project', 'CmdOrCtrl+N', 'new'),
      entry('Open…', 'CmdOrCtrl+O', 'open'),
      {
        label: 'Open Recent',
        submenu: recentItems.length > 0 ? recentItems : [{ label: 'No recent projects', enabled: false }],
      },
      separator,
      entry('Save', 'CmdOrCtrl+S', 'save'),
      entry('Save As…', 'Shift+CmdOrCtrl+S', 'saveAs'),
    ],
  };
}

function buildMenuTemplate(
  platform: NodeJS.Platform,
  appName: string,
  recent: readonly string[],
  send: SendCommand,
): MenuItem[] {
  const file = fileMenu(recent, send);
  // Elsewhere the File menu is the whole menu.
  if (platform !== 'darwin') return [file];
  // macOS shows the first menu as the application's own, so the order counts.
  return [
    { label: appName, submenu: roles('about', '-', 'hide', 'hideOthers', 'unhide', '-', 'quit') },
    file,
    { label: 'Edit', submenu: roles('undo', 'redo', '-', 'cut', 'copy', 'paste', 'selectAll') },
  ];
}

/** Sets the menu, and sets it again on every change of the recent list. */
export function installAppMenu(settings: {
  platform: NodeJS.Platform;
  appName: string;
  recent: Pick<RecentProjects, 'list' | 'onChange'>;
  send: SendCommand;
  setMenu: (menu: MenuItem[]) => void;
}): () => void {
  const { platform, appName, recent, send, setMenu } = settings;
  // The list is read inside build, so a rebuild shows its present state.
  const build = () => setMenu(buildMenuTemplate(platform, appName, recent.list(), send));
  build();
  // The caller gets back the function that onChange returns.
  return recent.onChange(build);
}
