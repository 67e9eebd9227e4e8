import type { ClipMetadata, Highlight } from '../../../shared/records/clipsProject.ts';
import { roundMs } from '../../../shared/records/time.ts';
import { correctedWords, type Transcript } from './correctedWords.ts';

/** What is written beside an exported clip. */
export const buildClipMetadata = (
  highlight: Highlight,
  transcript: Transcript,
  sourceName: string,
): ClipMetadata => ({
  version: 1,
  title: highlight.title,
  score: highlight.score,
  reason: highlight.reason,
  transcript: correctedWords(transcript, highlight)
    .map(({ text }) => text)
    .join(' '),
  source: sourceName,
  sourceStartSec: highlight.start,
  sourceEndSec: highlight.end,
  durationSec: roundMs(highlight.end - highlight.start),
});
