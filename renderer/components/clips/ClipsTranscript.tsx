import { readFailure } from '../../lib/runs/readFailure.ts';
import { clipsPlayback, seekClips } from '../../store/clips/clipsPlayback.ts';
import type { ClipsFields } from '../../store/clips/clipsState.ts';
import { selectedOf } from '../../store/clips/selectors.ts';
import { useClips } from '../../store/clips/useClips.ts';
import { useSelectedWords } from '../../store/clips/useSelectedWords.ts';
import { TranscriptEmpty } from '../transcript/TranscriptEmpty.tsx';
import { TranscriptPanel } from '../transcript/TranscriptPanel.tsx';

const CLIPS_ASK = { step: 'clips', box: null } as const;

function whyNoWords(state: ClipsFields): string {
  const { status, error } = state.analysis;
  if (!state.sourcePath) return 'Drop a recording to read what was said in it.';
  if (state.words.length > 0)
    return selectedOf(state) ? 'Nothing is spoken in this clip.' : 'Pick a clip to edit its words.';
  if (status === 'running') return 'Listening to the recording…';
  // Before the first search nothing has listened, so nothing is known about speech.
  if (status === 'idle' && state.runSeq === 0)
    return 'Press Find clips to read what was said in this recording.';
  if (status === 'idle') return 'No speech found in this recording.';
  const reason = error ? ` — ${readFailure(error).sentence.replace(/\.$/, '')}` : '';
  return `Couldn’t transcribe this recording${reason}. Run Find clips again once it is sorted.`;
}

/** The words of the selected highlight. Their edits belong to the recording, so overlapping clips share them. */
export function ClipsTranscript() {
  const edits = useClips((state) => state.wordEdits);
  const id = useClips((state) => state.selectedId);
  const start = useClips((state) => selectedOf(state)?.start);
  const words = useSelectedWords();
  const emptyText = useClips(whyNoWords);
  if (words.length === 0) return <TranscriptEmpty text={emptyText} />;
  return (
    <TranscriptPanel
      key={id}
      words={words}
      edits={edits}
      onEdits={useClips.getState().setWordEdits}
      playback={clipsPlayback}
      onSeek={seekClips}
      silenceOrigin={start}
      askBox={CLIPS_ASK}
    />
  );
}
