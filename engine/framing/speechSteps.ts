import { firstWhere } from '../../shared/cuts/firstWhere.ts';
import { inOrder, type Span } from '../../shared/records/time.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { STEP_SEC, stepCount } from './steps.ts';

/** A speaker label within one part of the transcript: in another part the same label may be somebody else. */
export interface Voice {
  part: number;
  label: number;
}

/** What is heard during one step. */
export interface Heard {
  /** "aside": a listener's "yeah". "unknown": the transcript tells nothing about this time. */
  kind: 'speech' | 'aside' | 'pause' | 'unknown';
  /** Whose words; two in crosstalk, none without labels. */
  voices: readonly Voice[];
}

/** The picture cuts a moment before a person begins, as an editor would. */
const LEAD_SEC = 0.1;
/** A longer silence may be speech that the transcript lacks. */
const LONGEST_PAUSE_SEC = 3;
/** Words of one voice that are closer than this are one utterance. */
const UTTERANCE_GAP_SEC = 0.4;
const LONGEST_ASIDE = 3;
const ASIDE =
  /^(y(e|ea|eah|ah|ep|es|up)|ok(ay)?|right|sure|true|exactly|totally|absolutely|wow|nice|cool|really|no|oh|a+h|u+[hm]+|h?m+|m+h+m+|uhhuh|huh|(h[ae])+h?|laugh(s|ter)?)$/;

const isAside = ({ text }: TranscriptWord): boolean =>
  ASIDE.test(text.toLowerCase().replace(/[^\p{L}]/gu, ''));

interface Utterance extends Span {
  voice: Voice | null;
  words: TranscriptWord[];
}

function utterancesOf(words: readonly TranscriptWord[], parts: readonly number[]): Utterance[] {
  const voices = new Map<string, Voice>();
  const latest = new Map<Voice | null, Utterance>();
  const utterances: Utterance[] = [];
  for (const word of inOrder(words)) {
    const part = firstWhere(parts, (border) => border > word.start);
    const key = `${part} ${word.speaker}`;
    if (word.speaker !== undefined && !voices.has(key)) voices.set(key, { part, label: word.speaker });
    const voice = voices.get(key) ?? null;
    const open = latest.get(voice);
    if (open && word.start - open.end < UTTERANCE_GAP_SEC) {
      open.end = Math.max(open.end, word.end);
      open.words.push(word);
      continue;
    }
    utterances.push({ start: word.start, end: word.end, voice, words: [word] });
    latest.set(voice, utterances.at(-1)!);
  }
  return utterances;
}

const UNKNOWN: Heard = { kind: 'unknown', voices: [] };
const PAUSE: Heard = { kind: 'pause', voices: [] };

/** For each shot, what is heard at each of its steps. `parts` are the seconds at which the labels begin anew. */
export function speechSteps(
  words: readonly TranscriptWord[],
  parts: readonly number[],
  shots: readonly Span[],
): Heard[][] {
  const utterances = utterancesOf(words, parts);
  return shots.map((shot) => {
    const steps = new Array<Heard>(stepCount(shot)).fill(UNKNOWN);
    const change = (start: number, end: number, to: (heard: Heard) => Heard): void => {
      const last = Math.min(steps.length, Math.round((end - shot.start) / STEP_SEC));
      for (let step = Math.max(0, Math.round((start - shot.start) / STEP_SEC)); step < last; step++)
        steps[step] = to(steps[step]!);
    };
    const near = utterances.filter(
      ({ start, end }) => end > shot.start - LONGEST_PAUSE_SEC && start < shot.end + LONGEST_PAUSE_SEC,
    );
    for (const { start, end } of near)
      change(start - LONGEST_PAUSE_SEC / 2, end + LONGEST_PAUSE_SEC / 2, () => PAUSE);
    const asides = new Set(
      near.filter(({ words: said }) => said.length <= LONGEST_ASIDE && said.every(isAside)),
    );
    for (const { start, end, voice } of near.filter((utterance) => !asides.has(utterance)))
      change(start - LEAD_SEC, end - LEAD_SEC / 2, ({ voices }) => ({
        kind: 'speech',
        voices: voice && !voices.includes(voice) ? [...voices, voice] : voices,
      }));
    // Also over somebody else's words, and for as long as the listener's mouth counts as moving.
    for (const { start, end, voice } of asides)
      change(start - 2 * LEAD_SEC, end + 2 * LEAD_SEC, () => ({
        kind: 'aside',
        voices: voice ? [voice] : [],
      }));
    return steps;
  });
}
