import { ClipsActions, ClipsExportRows } from '../../components/clips/ClipsActions.tsx';
import { ClipsTranscript } from '../../components/clips/ClipsTranscript.tsx';
import { ClipCards } from '../../components/clips/cards/ClipCards.tsx';
import { ClipsDock } from '../../components/clips/dock/ClipsDock.tsx';
import { ClipsPanel } from '../../components/clips/panel/ClipsPanel.tsx';
import { ClipsView } from '../../components/clips/view/ClipsView.tsx';
import { installClipsMode } from '../../store/clips/clipsMode.ts';
import { clipsProject } from '../../store/clips/clipsProject.ts';
import { listedHighlights } from '../../store/clips/selectors.ts';
import { useClips } from '../../store/clips/useClips.ts';
import { ContextualShell } from '../ContextualShell.tsx';
import type { ModeRecord } from './modeRecord.ts';

function Screen() {
  const count = useClips((state) => listedHighlights(state).length);
  return (
    <ContextualShell
      step="clips"
      left={<ClipsTranscript />}
      hasTranscript={useClips(({ words }) => words.length > 0)}
      leftTabs={{ label: 'Clips', count, content: <ClipCards /> }}
      centre={<ClipsView />}
      right={<ClipsPanel />}
      rightLabel="Style"
      timeline={<ClipsDock />}
      backdropPath={useClips((state) => state.sourcePath)}
    />
  );
}

export const clips: ModeRecord = {
  install: installClipsMode,
  Screen,
  ActionBar: ClipsActions,
  ExportRows: ClipsExportRows,
  hasOwnProgress: true,
  runs: useClips.getState(),
  project: clipsProject,
};
