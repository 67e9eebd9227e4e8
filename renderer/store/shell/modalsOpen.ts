import type { OpenModals } from '../../lib/keys/modalKeys.ts';
import { modeActions } from '../../lib/modes/modeActions.ts';
import { useEditor } from '../editor/useEditor.ts';
import { useExportDialog } from '../exports/useExportDialog.ts';
import { useSchedule } from '../exports/useSchedule.ts';
import { useConfirm } from './useConfirm.ts';
import { useShortcutsSheet } from './useShortcutsSheet.ts';

/** Read at the moment of a key press. */
export const modalsOpen = (): OpenModals => ({
  confirm: useConfirm.getState().req !== null,
  shortcuts: useShortcutsSheet.getState().open,
  schedule: useSchedule.getState().open,
  ofMode: modeActions(useEditor.getState().mode).dialogOpen?.() ?? false,
  export: useExportDialog.getState().mode !== null,
});
