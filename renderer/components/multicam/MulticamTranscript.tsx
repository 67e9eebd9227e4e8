/*
 * Shows the words of the analysed cameras and lets the user say which camera belongs to a speaker.
 * Words groups the transcript into turns and gives every word the chip of its turn. A click on a
 * chip opens an inline row, whose pick goes to the multicam store. Without words, a line of text
 * tells why there is nothing to read.
 */
import { useCallback, useMemo } from 'react';
import type { MulticamAnalysis } from '../../../shared/records/multicam.ts';
import { seekMulticam } from '../../lib/multicam/mixer/mixerClock.ts';
import { multicamPlayback } from '../../lib/multicam/mixer/multicamTransport.ts';
import {
  type MulticamTurn,
  multicamTurns,
  turnChip,
  WIDE_CHOICE,
  whoItems,
} from '../../lib/multicam/speakerTurns.ts';
import type { SpeakerChip } from '../../lib/transcript/paragraphs.ts';
import { useMulticam } from '../../store/multicam/useMulticam.ts';
import { useResolvedWide } from '../../store/multicam/useResolvedWide.ts';
import { openInlineRow } from '../menu/openInlineRow.ts';
import { PersonButtons } from '../people/PersonButtons.tsx';
import { TranscriptEmpty } from '../transcript/TranscriptEmpty.tsx';
import { TranscriptPanel } from '../transcript/TranscriptPanel.tsx';

/**
 * Reads the analysis itself, so an open row follows the store, while its turn stays the one that
 * was clicked.
 */
function MulticamWhoRow({ turn, close }: { turn: MulticamTurn; close: () => void }) {
  const analysis = useMulticam((state) => state.analysis);
  const wide = useResolvedWide();
  return (
    <PersonButtons
      label="Which camera?"
      items={whoItems(turn, analysis?.speakerParts ?? [], analysis?.cameras.length ?? 0, wide)}
      onPick={(key) => {
        // Keys are strings: "2" becomes camera 2, and the wide choice becomes null.
        const camera = key === WIDE_CHOICE ? null : Number(key);
        useMulticam.getState().setSpeakerPick({ part: turn.part, speaker: turn.speaker, camera });
        close();
      }}
    />
  );
}

function Words({ analysis: { words, speakerParts } }: { analysis: MulticamAnalysis }) {
  const edits = useMulticam((state) => state.wordEdits);
  const wide = useResolvedWide();
  // Memoised because the chips and askWho below are rebuilt whenever the turns are a new array.
  const turns = useMemo(() => multicamTurns(words, speakerParts ?? []), [words, speakerParts]);
  const speakerOf = useMemo(() => {
    // With no speaker parts the panel gets no lookup at all, rather than one that finds nothing.
    if (!speakerParts?.length) return undefined;
    const chips = Array<SpeakerChip | undefined>(words.length);
    // The end of fill is exclusive, hence the + 1: a turn from word 3 to word 5 fills 3, 4 and 5
    // with one shared chip. Words outside every turn stay undefined.
    for (const turn of turns) chips.fill(turnChip(turn, speakerParts, wide), turn.first, turn.last + 1);
    return (index: number) => chips[index];
  }, [words, turns, speakerParts, wide]);

  const askWho = useCallback(
    (turnId: string, chip: DOMRect) => {
      // An id that is no longer among the turns opens nothing.
      const turn = turns.find(({ id }) => id === turnId);
      if (turn)
        openInlineRow({
          x: chip.left,
          y: chip.bottom + 4,
          // The row passes in its own close, so a pick can shut it.
          render: (close) => <MulticamWhoRow turn={turn} close={close} />,
        });
    },
    [turns],
  );

  return (
    <TranscriptPanel
      words={words}
      edits={edits}
      onEdits={useMulticam.getState().setWordEdits}
      playback={multicamPlayback}
      onSeek={seekMulticam}
      speakerOf={speakerOf}
      onSpeakerClick={askWho}
    />
  );
}

export function MulticamTranscript() {
  const analysis = useMulticam((state) => state.analysis);
  const status = useMulticam((state) => state.status);
  // An analysis at hand comes before the status, so its words stay readable during a later run or
  // after a failed one.
  if (analysis?.words.length) return <Words analysis={analysis} />;
  if (analysis) return <TranscriptEmpty text="No speech found in these cameras." />;
  if (status === 'analyzing') return <TranscriptEmpty text="Listening to the cameras…" />;
  if (status === 'error')
    return <TranscriptEmpty text="The analysis didn’t finish — run Analyse cameras again." />;
  return <TranscriptEmpty text="Analyse the cameras to read what was said." />;
}
