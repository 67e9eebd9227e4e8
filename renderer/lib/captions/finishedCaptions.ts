import { assembledEnvelope } from '../../../shared/caption/assembledEnvelope.ts';
import type { OnsetEnvelope } from '../../../shared/caption/onsets.ts';
import type { WordToCaption } from '../../../shared/caption/phrases.ts';
import { type FinishedSpan, placeFinished } from '../../../shared/caption/placeFinished.ts';
import { withSourceTimes } from '../../../shared/caption/sourceTimes.ts';
import { hullOf } from '../../../shared/cuts/spans.ts';
import { memoizeLast } from '../../../shared/general/memoizeLast.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { PreviewWord } from '../../../shared/records/words.ts';
import { sameMs, wordsInClip } from '../words/clipWords.ts';
import { type ClipToCaption, clipCaptionWords } from './captionWords.ts';

type Spans = readonly FinishedSpan[];

const playsFromTheStart = (spans: Spans): boolean =>
  spans.length === 1 && spans[0]!.start === 0 && spans[0]!.at === 0;

/** Whether source time equals master time for every word. */
const isUntouched = (spans: Spans, words: readonly Span[]): boolean =>
  playsFromTheStart(spans) && (words.length === 0 || words.at(-1)!.start < spans[0]!.end);

/** The words that play, in master time; the same list for an untouched clip. */
export const finishedWords = <W extends Span>(spans: Spans, words: readonly W[]): readonly W[] =>
  isUntouched(spans, words)
    ? words
    : placeFinished(spans, words).map(({ word, start, end }) => ({ ...word, start, end }));

const wordsInReach = memoizeLast(wordsInClip<PreviewWord>);

/** The caption words of an Edit or Folder clip, in master time. */
export function stageCaptionWords(spans: Spans, clip: ClipToCaption): readonly WordToCaption[] {
  const { preview } = clip;
  // Only the words that the pieces reach: a short cut of a long recording must not pay for all of it.
  const reach = hullOf(spans.map(({ piece }) => piece));
  const reached = preview && { ...preview, words: wordsInReach(preview.words, reach.start, reach.end) };
  return finishedWords(spans, withSourceTimes(clipCaptionWords({ ...clip, preview: reached })));
}

export function finishedEnvelope(
  spans: Spans,
  path: string,
  envelope: OnsetEnvelope | null,
): OnsetEnvelope | null {
  if (!envelope || playsFromTheStart(spans)) return envelope;
  return assembledEnvelope(
    spans.map((span) => ({ ...span, path })),
    new Map([[path, envelope]]),
  );
}

/** The transcript word that starts at a master time; `endSec` picks among words that begin together. */
export function rawWordAtFinished<W extends Span>(
  spans: Spans,
  words: readonly W[],
  masterSec: number,
  endSec?: number,
): W | undefined {
  const there = placeFinished(spans, words).filter(({ start }) => sameMs(start, masterSec));
  return (there.find(({ end }) => endSec !== undefined && sameMs(end, endSec)) ?? there[0])?.word;
}
