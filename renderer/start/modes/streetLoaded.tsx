// The Street mode's own code. Only `street.tsx` may import it, and only when the mode is entered.
import { UndoRedo } from '../../components/actions/UndoRedo.tsx';
import { StylePanel } from '../../components/style/StylePanel.tsx';
import { installStreetStore } from '../../store/street/installStreetStore.ts';
import { installStreetInterview } from '../../store/street/useStreetInterview.ts';
import { ContextualShell } from '../ContextualShell.tsx';
import type { ModeRecord } from './modeRecord.ts';

const Screen = () => (
  <ContextualShell
    step="street"
    titleName="Question"
    left={null}
    centre={null}
    right={<StylePanel />}
    rightLabel="Interview"
  />
);

export const streetLoaded: ModeRecord = {
  install() {
    installStreetInterview();
    installStreetStore();
  },
  Screen,
  ActionBar: UndoRedo,
};
