import { isWholeShot } from '../../../../shared/framing/tracks.ts';
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import type { Faces } from '../framing/turnFraming.ts';
import { isClearMatch } from '../turns/faceMatches.ts';
import { autoRuns, type VoicedWord } from '../turns/speakerTurns.ts';

const addTo = (totals: Map<number, number>, key: number, seconds: number): Map<number, number> =>
  totals.set(key, (totals.get(key) ?? 0) + seconds);

/** Voice → seconds of speech, in the order in which the voices are first heard. */
export function speakingSeconds(words: readonly VoicedWord[]): Map<number, number> {
  const totals = new Map<number, number>();
  for (const { speaker, start, end } of words)
    if (speaker !== undefined) addTo(totals, speaker, Math.max(0, end - start));
  return totals;
}

/** Voice → track → seconds in which the voice speaks while that face is shown alone. */
function labelTrackSeconds(words: readonly VoicedWord[], draft: LayoutDoc): Map<number, Map<number, number>> {
  const runs = autoRuns(words);
  const byVoice = new Map<number, Map<number, number>>();
  for (const segment of draft.segments) {
    const track = segment.regions[0]?.track;
    if (segment.layout !== 'single' || track === undefined || isWholeShot(track)) continue;
    for (const { speaker, start, end } of runs) {
      const overlap = Math.min(segment.end, end) - Math.max(segment.start, start);
      if (speaker !== null && overlap > 0)
        byVoice.set(speaker, addTo(byVoice.get(speaker) ?? new Map(), track, overlap));
    }
  }
  return byVoice;
}

/** Voice → the person on whose face it speaks most, where that is clear. */
export function labelFaceOverlap(
  words: readonly VoicedWord[],
  draft: LayoutDoc | null | undefined,
  faces: Faces,
): Map<number, string> {
  const people = new Map<number, string>();
  for (const [label, byTrack] of draft ? labelTrackSeconds(words, draft) : []) {
    const [track, best] = [...byTrack].reduce((most, next) => (next[1] > most[1] ? next : most));
    const total = [...byTrack.values()].reduce((sum, seconds) => sum + seconds);
    if (isClearMatch(best, total) && faces[track]) people.set(label, faces[track]);
  }
  return people;
}
