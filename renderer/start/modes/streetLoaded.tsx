// The Street mode's own code. Only `street.tsx` may import it, and only when the mode is entered.
import { UndoRedo } from '../../components/actions/UndoRedo.tsx';
import { PersonPicker } from '../../components/street/people/PersonPicker.tsx';
import { StreetPeoplePanel } from '../../components/street/people/StreetPeoplePanel.tsx';
import { StreetSources } from '../../components/street/sources/StreetSources.tsx';
import { StreetStage } from '../../components/street/stage/StreetStage.tsx';
import { Panel } from '../../components/style/StylePanel.tsx';
import { installStreetStore } from '../../store/street/installStreetStore.ts';
import { installStreetInterview } from '../../store/street/useStreetInterview.ts';
import { ContextualShell } from '../ContextualShell.tsx';
import type { ModeRecord } from './modeRecord.ts';

const Screen = () => (
  <>
    <ContextualShell
      step="street"
      titleName="Question"
      left={<StreetSources />}
      centre={<StreetStage />}
      right={
        <Panel>
          <StreetPeoplePanel />
        </Panel>
      }
      rightLabel="Interview"
    />
    <PersonPicker />
  </>
);

export const streetLoaded: ModeRecord = {
  install() {
    installStreetInterview();
    installStreetStore();
  },
  Screen,
  ActionBar: UndoRedo,
};
