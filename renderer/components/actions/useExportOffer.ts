import { useEffect, useLayoutEffect, useRef } from 'react';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import type { ActionState } from '../../lib/runs/actionState.ts';
import { exportPress } from '../../lib/runs/primaryAction.ts';
import { closeExportDialog, openExportDialog, useExportDialog } from '../../store/exports/useExportDialog.ts';
import { showShop } from '../../store/shell/useScreen.ts';

interface ExportHandlers {
  /** Starts the export, once the dialog is confirmed. */
  onGo(): void;
  /** Asks for the price again. */
  onRetry?(): void;
}

/** Lends a bar's action to the export dialog while that is open for its mode; answers the bar's own press. */
export function useExportOffer(mode: ProjectMode, action: ActionState, handlers: ExportHandlers): () => void {
  const press = (confirmed: boolean): void => {
    const meaning = exportPress(action.kind, confirmed);
    if (meaning === 'ask') openExportDialog(mode);
    else if (meaning === 'go') handlers.onGo();
    else if (meaning === 'buy') showShop();
    else if (meaning === 'retry') handlers.onRetry?.();
  };
  const latest = useRef(press);
  latest.current = press;

  const isOpen = useExportDialog((state) => state.mode === mode);
  const { kind, label, cost, enabled, hint } = action;
  useLayoutEffect(() => {
    if (!isOpen) return;
    const action = { kind, label, cost, enabled, ...(hint && { hint }) };
    useExportDialog.getState().publish(mode, { action, confirm: () => latest.current(true) });
  }, [isOpen, mode, kind, label, cost, enabled, hint]);

  useEffect(() => () => closeExportDialog(mode), [mode]);

  return () => press(false);
}
