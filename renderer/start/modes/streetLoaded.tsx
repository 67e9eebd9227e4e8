// The Street mode's own code. Only `street.tsx` may import it, and only when the mode is entered.

import { PersonPicker } from '../../components/street/people/PersonPicker.tsx';
import { StreetPeoplePanel } from '../../components/street/people/StreetPeoplePanel.tsx';
import { StreetActions, StreetExportRows } from '../../components/street/StreetActions.tsx';
import { StreetInterviewDialog } from '../../components/street/setup/StreetInterviewDialog.tsx';
import { StreetSetupCard } from '../../components/street/setup/StreetSetupCard.tsx';
import { StreetSources } from '../../components/street/sources/StreetSources.tsx';
import { StreetStage } from '../../components/street/stage/StreetStage.tsx';
import { Panel } from '../../components/style/StylePanel.tsx';
import { installProjectAdapter } from '../../store/projects/installProjects.ts';
import { installStreetStore } from '../../store/street/installStreetStore.ts';
import { installRevealPreview } from '../../store/street/revealPicture.ts';
import { streetProject } from '../../store/street/streetProject.ts';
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
          <StreetSetupCard />
          <StreetPeoplePanel />
        </Panel>
      }
      rightLabel="Interview"
    />
    <PersonPicker />
    <StreetInterviewDialog />
  </>
);

export const streetLoaded: ModeRecord = {
  install() {
    installStreetInterview();
    installRevealPreview();
    installStreetStore();
    installProjectAdapter('street', streetProject);
  },
  Screen,
  ActionBar: StreetActions,
  ExportRows: StreetExportRows,
};
