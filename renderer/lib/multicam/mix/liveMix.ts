import { firstWhere } from '../../../../shared/cuts/firstWhere.ts';
import { type Span, secondsBetween } from '../../../../shared/records/time.ts';
import type { OverrideSpan } from './overrides.ts';

/** People press a moment after they hear somebody begin: a punch goes back to a word that began within this time. */
const PUNCH_SNAP_WINDOW = 0.35;
/** The shortest stretch that a live mix keeps after its last switch. */
const MIN_PUNCH_TAIL = 0.5;

/** `words` are sorted by start. */
export function snapPunchBack(masterSec: number, words: readonly Span[], window = PUNCH_SNAP_WINDOW): number {
  const word = words[firstWhere(words, ({ start }) => start > masterSec) - 1];
  return word && secondsBetween(word.start, masterSec) <= window ? Math.max(0, word.start) : masterSec;
}

interface Press {
  recording: boolean;
  masterTime: number;
  words: readonly Span[];
  selectedAt: number | null;
}

/** What pressing a camera does: a punch while a live mix is recorded, else a switch of one shot. */
export const selectCamera = ({ recording, masterTime, words, selectedAt }: Press) =>
  recording ? { punchAt: snapPunchBack(masterTime, words) } : { swapAt: selectedAt ?? masterTime };

/** The span that a recording leaves. It grows around its switches: one outside of it would have no effect. */
export function finishRecording(recording: OverrideSpan, stoppedAt: number): OverrideSpan {
  const times = recording.switches.map(({ at }) => at);
  return {
    ...recording,
    start: Math.min(recording.start, ...times),
    end: Math.max(stoppedAt, recording.start, Math.max(...times) + MIN_PUNCH_TAIL),
  };
}
