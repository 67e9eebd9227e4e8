import type { TranscriptWord } from '../../shared/records/words.ts';
import { addStep, createMatch, logSpread, noVoice, together, type Voice } from './voice.ts';
import { COEFFICIENTS, STEPS_A_SECOND, type VoicePrints } from './voicePrints.ts';

export interface VoiceCount {
  min: number;
  max: number;
}

/** People change at a pause: a turn is what is said between two of them. */
const TURN_PAUSE_SEC = 0.18;
const LONGEST_TURN_SEC = 6;
/** Less speech doesn't tell what a voice sounds like; it joins the voice it matches best. */
const TELLING_STEPS = 1.2 * STEPS_A_SECOND;
/** Moments this far below the recording's loud ones are breath and room. */
const QUIET_DB = 30;
/** Chance alone makes small samples of one voice differ: twice as much as for samples that don't depend on each other. */
const CHANCE = 2;
/** One person's voice also changes within a recording; different people differ several times more. */
const SAME_PERSON = 0.8;

interface Turn {
  from: number;
  to: number;
  voice: Voice;
}

function findTurns(words: readonly TranscriptWord[], prints: VoicePrints, startSec: number): Turn[] {
  const loud = prints.levels.toSorted()[Math.floor(prints.levels.length * 0.95)] ?? 0;
  const turns: Turn[] = [];
  for (const [index, word] of words.entries()) {
    let turn = turns.at(-1);
    const isNew =
      !turn ||
      word.start - words[index - 1]!.end >= TURN_PAUSE_SEC ||
      word.end - words[turn.from]!.start > LONGEST_TURN_SEC;
    if (!turn || isNew) {
      turn = { from: index, to: index, voice: noVoice() };
      turns.push(turn);
    }
    turn.to = index + 1;
    const last = Math.min(prints.levels.length, Math.round((word.end - startSec) * STEPS_A_SECOND));
    for (let step = Math.max(0, Math.round((word.start - startSec) * STEPS_A_SECOND)); step < last; step++)
      if (prints.levels[step]! > loud - QUIET_DB) addStep(turn.voice, prints, step);
  }
  return turns;
}

/** How much worse one voice explains two than two do, beyond what is usual for one person; below 0 they are one. */
function difference(a: Voice, b: Voice, spreads: ReadonlyMap<Voice, number>, total: number): number {
  const both = together(a, b);
  const gain = (both.count * logSpread(both) - a.count * spreads.get(a)! - b.count * spreads.get(b)!) / 2;
  const parameters = COEFFICIENTS + (COEFFICIENTS * (COEFFICIENTS + 1)) / 2;
  const chance = (CHANCE / 2) * parameters * Math.log(total);
  return gain - chance - SAME_PERSON * ((a.count * b.count) / both.count);
}

/** Joins the two most alike voices again and again, until the rest are different people. */
function joinVoices(turns: readonly Voice[], { min, max }: VoiceCount): Voice[] {
  const total = turns.reduce((sum, { count }) => sum + count, 0);
  const voices = [...turns];
  const spreads = new Map(voices.map((voice) => [voice, logSpread(voice)]));
  const rows = voices.map((a, i) => voices.slice(0, i).map((b) => difference(a, b, spreads, total)));
  while (voices.length > min) {
    let [least, first, second] = [Number.POSITIVE_INFINITY, 0, 0];
    for (const [i, row] of rows.entries())
      for (const [j, value] of row.entries()) if (value < least) [least, first, second] = [value, i, j];
    if (voices.length < 2 || (least >= 0 && voices.length <= max)) break;
    const both = together(voices[first]!, voices[second]!);
    spreads.set(both, logSpread(both));
    voices.splice(first, 1);
    rows.splice(first, 1);
    for (const row of rows) if (row.length > first) row.splice(first, 1);
    voices[second] = both;
    rows[second] = voices.slice(0, second).map((other) => difference(both, other, spreads, total));
    for (let i = second + 1; i < voices.length; i++)
      rows[i]![second] = difference(voices[i]!, both, spreads, total);
  }
  return voices;
}

/** The words with who says them: voices are counted in the order in which they are first heard. */
export function findVoices(
  words: readonly TranscriptWord[],
  prints: VoicePrints,
  startSec: number,
  count: VoiceCount = { min: 1, max: 10 },
): TranscriptWord[] {
  const turns = findTurns(words, prints, startSec);
  const telling = turns.map(({ voice }) => voice).filter((voice) => voice.count >= TELLING_STEPS);
  if (telling.length === 0) return words.map((word) => ({ ...word, speaker: 0 }));
  const matches = joinVoices(telling, count).map(createMatch);
  const labels = new Map<number, number>();
  return turns.flatMap(({ from, to, voice }) => {
    const scores = matches.map((match) => (voice.count > 0 ? match(voice) : 0));
    const best = scores.indexOf(Math.max(...scores));
    const speaker = labels.get(best) ?? labels.size;
    labels.set(best, speaker);
    const others = scores.filter((_, index) => index !== best);
    const lead = others.length > 0 ? scores[best]! - Math.max(...others) : Number.POSITIVE_INFINITY;
    const speakerConf = Math.round(100 / (1 + Math.exp(-2 * lead))) / 100;
    return words.slice(from, to).map((word) => ({ ...word, speaker, speakerConf }));
  });
}
