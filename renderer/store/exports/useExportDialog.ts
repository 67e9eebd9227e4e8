import { create } from 'zustand';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import type { ExportOffer } from '../../lib/runs/actionState.ts';

interface ExportDialogState {
  /** Null while the dialog is closed. */
  mode: ProjectMode | null;
  /** Published by the action bar of the open mode. */
  offer: ExportOffer | null;
  open(mode: ProjectMode): void;
  publish(mode: ProjectMode, offer: ExportOffer): void;
  close(): void;
}

export const useExportDialog = create<ExportDialogState>((set) => ({
  mode: null,
  offer: null,
  open: (mode) => set((state) => (state.mode === mode ? state : { mode, offer: null })),
  publish: (mode, offer) => set((state) => (state.mode === mode ? { offer } : state)),
  close: () => set({ mode: null, offer: null }),
}));

export function openExportDialog(mode: ProjectMode): void {
  const dialog = useExportDialog.getState();
  if (dialog.mode === null) dialog.open(mode);
}

/** Also as an export starts: a second Enter opens it again before that, and it would sell the same export once more. */
export function closeExportDialog(mode: ProjectMode): void {
  const dialog = useExportDialog.getState();
  if (dialog.mode === mode) dialog.close();
}
