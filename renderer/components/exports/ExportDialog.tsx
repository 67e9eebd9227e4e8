/*
 * Opens as long as the export store holds a mode, and carries out the offer kept beside it. The
 * button and the Enter key share one handler, so both stop at an offer that isn't enabled.
 */
import type { ReactNode } from 'react';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import type { ActionState } from '../../lib/runs/actionState.ts';
import { closesDialog, WORKING_OUT_COST } from '../../lib/runs/primaryAction.ts';
import { useExportDialog } from '../../store/exports/useExportDialog.ts';
import { StepAction } from '../actions/StepAction.tsx';
import { Button } from '../controls/Button.tsx';
import { Dialog } from '../controls/Dialog.tsx';
import styles from './ExportDialog.module.css';

/**
 * Used until the store has an offer: the button is there, but disabled and without a price.
 */
const NO_OFFER: ActionState = { kind: 'estimating', label: WORKING_OUT_COST, cost: null, enabled: false };

/** The last look at an export's settings and price. Its rows are those of the mode that it is open for. */
export function ExportDialog({ rowsOf }: { rowsOf(mode: ProjectMode): ReactNode }) {
  const { mode, offer, close } = useExportDialog();
  if (mode === null) return null;

  // Closing comes before confirming, and only for the kinds of action that call for it; after
  // others the dialog stays open. The offer was read at render, so closing can't take it away
  // before it is confirmed.
  const go = () => {
    if (!offer?.action.enabled) return;
    if (closesDialog(offer.action.kind)) close();
    offer.confirm();
  };

  return (
    <Dialog
      title="Export"
      place="top"
      initialFocus="box"
      className={styles.dialog}
      onClose={close}
      onEnter={go}
      footer={
        <>
          <Button onClick={close}>Cancel</Button>
          <StepAction action={offer?.action ?? NO_OFFER} onPress={go} />
        </>
      }
    >
      <div className={styles.rows}>{rowsOf(mode)}</div>
    </Dialog>
  );
}
