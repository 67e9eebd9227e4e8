/*
 * Applies a mix to the automatic shots in a fixed order: camera switches, then word cuts, then the
 * trim. The transcript is built on that same result, with the remaining shots laid end to end to
 * turn master seconds into episode seconds. Looking up a shot by time relies on the shots being in
 * time order.
 */
import { cutSpans } from '../../../../shared/cuts/cutHoles.ts';
import { firstWhere } from '../../../../shared/cuts/firstWhere.ts';
import { subtractSpans } from '../../../../shared/cuts/spans.ts';
import { keptWords } from '../../../../shared/cuts/wordEdits.ts';
import type { MulticamAnalysis, Shot } from '../../../../shared/records/multicam.ts';
import { roundMs, type Span } from '../../../../shared/records/time.ts';
import type { TranscriptWord } from '../../../../shared/records/words.ts';
import { applyOverrides as applyCorrections } from '../../words/displayText.ts';
import type { MulticamMix } from './mix.ts';
import { applyOverrides } from './overrides.ts';

type Shots = readonly Shot[];
type Plan = Pick<MulticamAnalysis, 'shots' | 'words'>;

/**
 * Trimming can turn a shot inside out: 0–10 with a trim start of 12 becomes 12–10, and is dropped
 * here.
 */
const hasLength = ({ start, end }: Span): boolean => end > start;

/**
 * A cut inside a shot splits it, and both parts keep its camera and reason: 0–10 without 4–6 gives
 * 0–4 and 6–10.
 */
const subtractShotSpans = (shots: Shots, spans: readonly Span[]): Shots =>
  spans.length === 0
    ? shots
    : shots
        .flatMap((shot) =>
          subtractSpans([[shot.start, shot.end]], spans).map(([start, end]) => ({ ...shot, start, end })),
        )
        .filter(hasLength);

const trimShots = (shots: Shots, trimStart: number | null, trimEnd: number | null): Shots =>
  trimStart === null && trimEnd === null
    ? shots
    : shots
        .map((shot) => ({
          ...shot,
          start: Math.max(shot.start, trimStart ?? shot.start),
          end: Math.min(shot.end, trimEnd ?? shot.end),
        }))
        .filter(hasLength);

/** The shots that the episode plays one after another, in master seconds. */
export function finalCut({ shots, words }: Plan, mix: MulticamMix): Shots {
  // Switches go first because each lasts until the next automatic cut, so they need the shots
  // before word cuts divide them.
  const kept = subtractShotSpans(applyOverrides(shots, mix.overrides), cutSpans(words, mix.wordEdits));
  // The trim comes last, so that it outlives a new analysis.
  return trimShots(kept, mix.trimStart, mix.trimEnd);
}

/** The transcript as the user left it, in the episode's own seconds. A word belongs to it when its middle plays. */
export function episodeWords(plan: Plan, mix: MulticamMix): TranscriptWord[] {
  let lengthSec = 0;
  // `at` is where a shot starts in the episode: shots 4–8 and 12–16 get 0 and 4.
  const placed = finalCut(plan, mix).map(({ start, end }) => {
    const at = lengthSec;
    lengthSec += end - start;
    return { start, end, at };
  });
  // In a gap this finds the shot after it, so the result may start later than the time asked for.
  const shotFrom = (masterSec: number) => placed[firstWhere(placed, ({ end }) => end > masterSec)];
  // A time in a gap moves to the start of the next shot, and one past the last shot to the
  // episode's end. With shots 4–8 and 12–16, 13 gives 5, 10 gives 4 and 20 gives 8.
  const episodeSec = (masterSec: number): number => {
    const shot = shotFrom(masterSec);
    return roundMs(shot ? shot.at + Math.max(0, masterSec - shot.start) : lengthSec);
  };
  // The start check is needed because a middle that falls in a gap still finds the next shot.
  const plays = ({ start, end }: Span): boolean => {
    const middle = (start + end) / 2;
    const shot = shotFrom(middle);
    return !!shot && shot.start <= middle;
  };
  return applyCorrections(keptWords(plan.words, mix.wordEdits), mix.wordEdits.overrides)
    .filter(plays)
    .map((word) => ({ ...word, start: episodeSec(word.start), end: episodeSec(word.end) }));
}
