// The Street mode's own code. Only `street.tsx` may import it, and only when the mode is entered.

import { StreetDock } from '../../components/street/dock/StreetDock.tsx';
import { StreetPanel } from '../../components/street/panel/StreetPanel.tsx';
import { PersonPicker } from '../../components/street/people/PersonPicker.tsx';
import { StreetActions, StreetExportRows } from '../../components/street/StreetActions.tsx';
import { StreetInterviewDialog } from '../../components/street/setup/StreetInterviewDialog.tsx';
import { StreetSources } from '../../components/street/sources/StreetSources.tsx';
import { StreetStage } from '../../components/street/stage/StreetStage.tsx';
import { StreetTranscript } from '../../components/street/transcript/StreetTranscript.tsx';
import { pieceAt } from '../../lib/street/advanceFrom.ts';
import { installProjectAdapter } from '../../store/projects/installProjects.ts';
import { installStreetStore } from '../../store/street/installStreetStore.ts';
import { installRevealPreview } from '../../store/street/revealPicture.ts';
import { installStreetMode } from '../../store/street/streetMode.ts';
import { streetProject } from '../../store/street/streetProject.ts';
import { piecesOf } from '../../store/street/streetState.ts';
import { useStreet } from '../../store/street/useStreet.ts';
import { installStreetInterview, useStreetInterview } from '../../store/street/useStreetInterview.ts';
import { ContextualShell } from '../ContextualShell.tsx';
import type { ModeRecord } from './modeRecord.ts';

const editQuestion = () => useStreetInterview.getState().openDialog({ from: 'question' });

function Screen() {
  const count = useStreet(({ sources }) => sources.length);
  const question = useStreetInterview(({ options }) => options.questionText);
  const backdropPath = useStreet(
    (state) => pieceAt(piecesOf(state), state.playhead)?.path ?? state.sources[0]?.path,
  );
  return (
    <>
      <ContextualShell
        step="street"
        titleName="Question"
        question={{ text: question, onEdit: editQuestion }}
        backdropPath={backdropPath}
        left={<StreetTranscript />}
        hasTranscript={useStreet(({ sources }) => sources.some(({ words }) => words.length > 0))}
        leftTabs={{ label: 'Interviews', count, content: <StreetSources /> }}
        centre={<StreetStage />}
        right={<StreetPanel />}
        rightLabel="Interview"
        timeline={<StreetDock />}
      />
      <PersonPicker />
      <StreetInterviewDialog />
    </>
  );
}

export const streetLoaded: ModeRecord = {
  install() {
    installStreetInterview();
    installRevealPreview();
    installStreetStore();
    installStreetMode();
    installProjectAdapter('street', streetProject);
  },
  Screen,
  ActionBar: StreetActions,
  ExportRows: StreetExportRows,
};
