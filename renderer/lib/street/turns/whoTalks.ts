import type { SpeakerEdits, WhoTalks } from '../../../../shared/records/streetProject.ts';
import { resolveTurns, type SpeakerTurn, type VoicedWord } from './speakerTurns.ts';

export type { WhoTalks };

export const WHO_TALKS_OPTIONS: readonly { key: WhoTalks; label: string; hint: string }[] = [
  { key: 'manual', label: 'Manual', hint: 'You pick who is talking — click a face as they speak' },
  { key: 'auto', label: 'Automatic', hint: 'Guessed from the voices — can be wrong on one-mic street audio' },
];

interface Heard {
  words: readonly VoicedWord[];
}

/** By hand, the voices count for nothing. */
export const turnsFor = (
  { words, speakers }: Heard & { speakers: SpeakerEdits },
  whoTalks: WhoTalks,
): SpeakerTurn[] => resolveTurns(whoTalks === 'auto' ? words : [], speakers);

/** Where a turn ends that is started after the last one. */
export const turnEndFor = (
  { words, durationSec }: Heard & { durationSec: number },
  whoTalks: WhoTalks,
): number | undefined => (whoTalks === 'auto' ? words.at(-1)?.end : durationSec);
