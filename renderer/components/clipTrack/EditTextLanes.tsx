/*
 * Fills two lanes of the dock, the title and the captions, both in the time of the finished video.
 * A pick on the title seeks to its start, while a pick on a caption word looks up the raw word
 * behind it and opens that in the transcript.
 */
import { useMemo } from 'react';
import { rawWordAtFinished } from '../../lib/captions/finishedCaptions.ts';
import { editTitleBlocks } from '../../lib/timeline/laneBlocks.ts';
import { stageTitleText } from '../../lib/titles/stageTitle.ts';
import { askTranscriptAt } from '../../lib/transcript/transcriptAsk.ts';
import { useClipCaptions } from '../../store/captions/useClipCaptions.ts';
import type { TrackActions, TrackClip } from '../../store/queue/trackActions.ts';
import { useSelectedClipTitle } from '../../store/stage/useSelectedClipTitle.ts';
import { useDock } from '../timeline/dockContext.ts';
import { CaptionLane } from '../timeline/lanes/CaptionLane.tsx';
import { TextLane } from '../timeline/lanes/TextLane.tsx';

/** Where a clip's finished video shows its title and its captions. */
export function EditTextLanes({ clip, actions }: { clip: TrackClip; actions: TrackActions }) {
  const { durationSec, seek } = useDock();
  const title = useSelectedClipTitle();
  const { phrases, shown, aiTitle, rawWords } = useClipCaptions(clip, true);
  const text = stageTitleText(title, aiTitle);
  // Depends on the text and the switch, not on the whole title, so a change to its other settings
  // keeps the same blocks.
  const titleBlocks = useMemo(
    () => editTitleBlocks(durationSec, text, title.enabled),
    [durationSec, text, title.enabled],
  );

  function openWord(start: number, end: number | undefined): void {
    // Not by its time in the source: where a trim took its beginning away, that would be the next word's.
    const word = rawWordAtFinished(actions.playback.spans(), rawWords, start, end);
    // Passes on the raw word's own times, not the picked ones, which count in the finished video.
    // Where no word is found, nothing opens.
    if (word) askTranscriptAt('edit', word.start, null, word.end);
  }

  return (
    <>
      {titleBlocks.length > 0 && (
        <TextLane label="Title" tone="title" blocks={titleBlocks} onPick={({ start }) => seek(start)} />
      )}
      <CaptionLane phrases={shown ? phrases : []} onPickWord={openWord} />
    </>
  );
}
