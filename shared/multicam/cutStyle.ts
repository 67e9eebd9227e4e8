import type { SpeakerPick } from '../records/multicam.ts';

/** The last pick for each speaker of each part, sorted by part and speaker. */
export function normalisePicks(picks: readonly SpeakerPick[]): SpeakerPick[] {
  const last = new Map(
    picks.map(({ part, speaker, camera }) => [`${part}:${speaker}`, { part, speaker, camera }]),
  );
  return [...last.values()].sort((a, b) => a.part - b.part || a.speaker - b.speaker);
}

/** The text that names a cut style: two styles are the same when their keys are. */
export const keyOf = (
  pace: string,
  wideFrequency: string,
  reactions: boolean,
  wideIndex: number | null,
  picks: readonly SpeakerPick[],
): string =>
  JSON.stringify({ pace, wideFrequency, reactions, wideIndex, roles: null, picks: normalisePicks(picks) });
