import type { Span } from '../../../shared/records/time.ts';
import { createAsk } from '../ask/createAsk.ts';
import type { StepId } from '../modes/steps.ts';
import { askLeftTab } from '../shell/panelAsks.ts';
import { sameMs } from '../words/clipWords.ts';

/** A panel that opens later than this must not jump to the word. */
const TRANSCRIPT_ASK_TTL_MS = 3000;

/** Names one transcript: `box` tells apart several of the same step. */
export interface AskBox {
  step: StepId;
  box: string | null;
}

/** A request to open a word for correction; the times are the transcript's own. */
interface TranscriptAsk extends AskBox {
  at: number;
  end?: number | undefined;
  made: number;
}

export const transcriptAsk = createAsk<TranscriptAsk>();

export function askTranscriptAt(step: StepId, at: number, box: string | null = null, end?: number): void {
  askLeftTab(step, 'transcript');
  transcriptAsk.ask({ step, box, at, end, made: performance.now() });
}

/** The word that begins at the time, else the next one; `end` picks among words that begin together. */
function resolveTranscriptTarget(words: readonly Span[], at: number, end?: number): number {
  const tests = [
    (word: Span) => end !== undefined && sameMs(word.start, at) && sameMs(word.end, end),
    (word: Span) => sameMs(word.start, at),
    (word: Span) => word.start >= at - 0.001,
  ];
  return tests.reduce((found, test) => (found < 0 ? words.findIndex(test) : found), -1);
}

/** Null: the request is for another transcript. Index −1: it is this one's, but leads nowhere. */
export function takeTranscriptAsk(
  asked: TranscriptAsk | null,
  mine: AskBox,
  words: readonly Span[],
  now: number,
): { index: number } | null {
  if (!asked || asked.step !== mine.step || asked.box !== mine.box) return null;
  const isStale = now - asked.made > TRANSCRIPT_ASK_TTL_MS;
  return { index: isStale ? -1 : resolveTranscriptTarget(words, asked.at, asked.end) };
}
