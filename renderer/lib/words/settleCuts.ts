import { PAD } from '../../../shared/cuts/autoSpans.ts';
import { cutSpans } from '../../../shared/cuts/cutHoles.ts';
import { keySet, setCut } from '../../../shared/cuts/wordEdits.ts';
import { gapKey, isFiller, overrideKey } from '../../../shared/cuts/wordKeys.ts';
import { placesOf, silenceEnds } from '../../../shared/cuts/wordPlaces.ts';
import { secondsBetween } from '../../../shared/records/time.ts';
import {
  EMPTY_EDITS,
  type GapKey,
  type TranscriptWord,
  type WordEdits,
  type WordKey,
} from '../../../shared/records/words.ts';
import { isCuttableGap } from './silences.ts';

/** A cut that comes closer to the words beside it would clip them. */
const MIN_CLEARANCE_SEC = 0.04;
const TOLERANCE_SEC = 1e-9;

type Words = readonly TranscriptWord[];

/** Whether cutting this run alone leaves its neighbours whole. */
function safeToCut(transcript: Words, run: Words, fillerWords = false): boolean {
  if (run.length === 0) return true;
  const [first] = placesOf(transcript, overrideKey(run[0]!));
  const [last] = placesOf(transcript, overrideKey(run.at(-1)!));
  const [hole] = cutSpans(transcript, setCut(EMPTY_EDITS, run, true), fillerWords);
  if (first === undefined || last === undefined || !hole) return false;
  const before = transcript[first - 1];
  const after = transcript[last + 1];
  // Four in five spoken fillers touch a neighbour: with a clearance, hardly any would go.
  const clearance = (run.every(({ text }) => isFiller(text)) ? 0 : MIN_CLEARANCE_SEC) - TOLERANCE_SEC;
  return (!before || hole.start - before.end >= clearance) && (!after || after.start - hole.end >= clearance);
}

interface SettledCuts {
  /** Without the runs that can't be cut cleanly. */
  proposed: Set<WordKey>;
  gaps: GapKey[];
  /** Pairs of positions between which silences are cut. */
  cutAround: [low: number, high: number][];
}

/** Drops runs that are unsafe to cut, then finds the silences to cut between what is left. */
export function settle(
  words: Words,
  transcript: Words,
  wanted: ReadonlySet<WordKey>,
  edits: WordEdits,
  fillerWords: boolean,
  floor: number,
): SettledCuts {
  const keys = words.map(overrideKey);
  const proposed = withoutUnsafeRuns(words, transcript, wanted, fillerWords);
  const isGone = (i: number) => proposed.has(keys[i]!) || keySet(edits.cut).has(keys[i]!);
  const lengthGone = (low: number, high: number) =>
    words.slice(low + 1, high).reduce((sum, w, i) => sum + (isGone(low + 1 + i) ? w.end - w.start : 0), 0);

  const gaps = new Set<GapKey>();
  const cutAround: SettledCuts['cutAround'] = [];
  const chain = silenceEnds(words, fillerWords, edits.overrides);
  const silence = (low: number, high: number) => secondsBetween(words[low]!.end, words[high]!.start);
  /** Cuts the silences between chain links `from` and `to`. */
  const cutBetween = (from: number, to: number) => {
    cutAround.push([chain[from]!, chain[to]!]);
    for (let i = from; i < to; i++) gaps.add(gapKey(words[chain[i]!]!, words[chain[i + 1]!]!));
  };

  const kept = [...chain.keys()].filter((link) => !isGone(chain[link]!));
  for (const [i, to] of kept.entries()) {
    const from = kept[i - 1];
    if (from === undefined) continue;
    const low = chain[from]!;
    const high = chain[to]!;
    if (isCuttableGap(silence(low, high) - lengthGone(low, high), floor)) cutBetween(from, to);
  }

  // Silence before the first and after the last kept word is not a pause between words.
  const [firstKept] = kept;
  const lastKept = kept.at(-1);
  if (firstKept !== undefined && lastKept !== undefined)
    for (let link = 0; link + 1 < chain.length; link++)
      if ((link < firstKept || link >= lastKept) && silence(chain[link]!, chain[link + 1]!) > 2 * PAD)
        cutBetween(link, link + 1);

  return { proposed, gaps: [...gaps], cutAround };
}

function withoutUnsafeRuns(
  words: Words,
  transcript: Words,
  wanted: ReadonlySet<WordKey>,
  fillerWords: boolean,
) {
  const keys = words.map(overrideKey);
  const proposed = new Set(wanted);
  for (let from = 0; from < words.length; from++) {
    let to = from;
    while (to < words.length && wanted.has(keys[to]!)) to++;
    const run = words.slice(from, to);
    if (!safeToCut(transcript, run, fillerWords)) for (const word of run) proposed.delete(overrideKey(word));
    from = to;
  }
  return proposed;
}
