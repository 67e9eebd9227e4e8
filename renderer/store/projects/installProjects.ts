import { lumvex } from '../../../bridge/client.ts';
import { isTessary, type ProjectMode } from '../../../shared/records/projectFile.ts';
import { pathsFromDrop } from '../../lib/files/dropPaths.ts';
import { registerFlush } from '../../lib/flush/flushRegistry.ts';
import { type ProjectAdapter, setProjectAdapter } from '../../lib/projects/projectAdapter.ts';
import { commitOpenEditor } from '../../lib/transcript/commitOpenEditor.ts';
import { useAuth } from '../account/useAuth.ts';
import { setLookDoor } from '../editor/lookDoor.ts';
import { useEditor } from '../editor/useEditor.ts';
import { useScreen } from '../shell/useScreen.ts';
import { check, unbind } from './bindings.ts';
import { exclusive, openPath, run } from './fileCommands.ts';
import { flushNow } from './flush.ts';
import { changeLook, onModeChange, setKeptLookSaver } from './modeLooks.ts';
import { awaitsChange } from './projectBinding.ts';
import { saveAs } from './saveProject.ts';
import { bindingOf, openBindings, projectLog, useProject } from './useProject.ts';
import { schedule, setSaveElsewhere } from './writes.ts';

/** One account's autosave must never reach another's file. */
function unbindForOtherAccounts(): void {
  let lastUserId = useAuth.getState().user?.id;
  useAuth.subscribe(({ user }) => {
    if (!user || user.id === lastUserId) return;
    const isOther = lastUserId !== undefined;
    lastUserId = user.id;
    for (const binding of isOther ? openBindings() : []) {
      const { mode } = binding;
      if (awaitsChange(binding))
        projectLog.warn('another account signed in; the change still pending for its file was not written', {
          mode,
        });
      unbind(mode);
    }
  });
}

/** Starts the autosave. Before any adapter, so that the looks are swapped before a change of mode is judged. */
export function installProjects(): void {
  useEditor.subscribe((state, before) => {
    if (state.mode !== before.mode) onModeChange(before.mode, state.mode);
    check();
  });
  useProject.subscribe((state, before) => {
    if (state.opens !== before.opens) useScreen.getState().show('editor');
  });
  setLookDoor(changeLook);
  setKeptLookSaver((mode) => {
    const binding = bindingOf(mode);
    if (binding) schedule(binding);
  });
  unbindForOtherAccounts();
  setSaveElsewhere((mode) => void exclusive(() => saveAs(mode)));
  registerFlush('project', flushNow);
}

export function installProjectAdapter(mode: ProjectMode, adapter: ProjectAdapter): void {
  setProjectAdapter(mode, adapter);
  for (const store of adapter.stores) store.subscribe(check);
}

function acceptFiles(event: DragEvent): void {
  if (event.dataTransfer?.types.includes('Files')) event.preventDefault();
}

function openDroppedProject(event: DragEvent): void {
  const path = pathsFromDrop(event.dataTransfer?.files ?? [], lumvex().pathForFile).find(isTessary);
  if (!path) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  // A drop tile under the pointer would else stay lit.
  event.target?.dispatchEvent(new DragEvent('dragleave', { bubbles: true }));
  void openPath(path);
}

/** Takes File commands and project files while somebody is signed in; until then the host holds them back. */
export function installProjectBridge(): () => void {
  const stops = [
    lumvex().onProjectCommand((command) => {
      // By its key, also while a title is being typed, which would else go into the next project.
      if (command.kind === 'new') commitOpenEditor();
      void run(command);
    }),
    lumvex().onProjectOpenFile((path) => void openPath(path)),
  ];
  lumvex().projectReady(true);
  window.addEventListener('dragover', acceptFiles, true);
  window.addEventListener('drop', openDroppedProject, true);
  return () => {
    lumvex().projectReady(false);
    window.removeEventListener('dragover', acceptFiles, true);
    window.removeEventListener('drop', openDroppedProject, true);
    for (const stop of stops) stop();
  };
}
