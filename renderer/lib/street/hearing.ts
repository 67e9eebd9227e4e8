/*
 * Turns the results and settings of listening into what the rest of the street code needs. Preview
 * words become transcript words, and the faces' names or the chosen people count become the number
 * of voices to expect. relistenHint compares that number with the one last used to tell whether
 * another pass could differ.
 */
import { isNum } from '../../../shared/general/typeGuards.ts';
import { PREVIEW_AUDIO_SEC } from '../../../shared/records/preview.ts';
import type { SpeakerEdits } from '../../../shared/records/streetProject.ts';
import type { PreviewWord, TranscriptWord } from '../../../shared/records/words.ts';
import { SPEAKER_HINT_MAX } from '../../../shared/street/streetLimits.ts';
import type { HearingStatus } from './cut/records.ts';
import type { WhoTalks } from './turns/whoTalks.ts';

const PEOPLE_WHEN_UNSAID = 4;

export const heardStatus = (durationSec: number): HearingStatus =>
  durationSec > PREVIEW_AUDIO_SEC ? 'partial' : 'ready';

/**
 * A speaker that isn't a whole number, or a confidence outside 0 to 1, leaves its key out
 * altogether.
 */
export const wordFromPreview = ({ word, start, end, speaker, speakerConf }: PreviewWord): TranscriptWord => ({
  text: word,
  start,
  end,
  ...(isNum(speaker) && Number.isInteger(speaker) && { speaker }),
  ...(isNum(speakerConf) && speakerConf >= 0 && speakerConf <= 1 && { speakerConf }),
});

/** The most voices to expect: the people on camera, and one behind it. */
export function speakerHintFor({ faces }: SpeakerEdits, peopleCount: number | 'auto'): number {
  // Distinct people, not tracks: three faces bound to two people give 2, so the hint is 3. With no
  // names and 'auto' it is 4 + 1, within the limit.
  const named = new Set(Object.values(faces)).size;
  const onCamera = named || (peopleCount === 'auto' ? PEOPLE_WHEN_UNSAID : peopleCount);
  return Math.min(onCamera + 1, SPEAKER_HINT_MAX);
}

/** The number of voices with which listening again is worth it, or null. */
export function relistenHint(
  speakers: SpeakerEdits,
  peopleCount: number | 'auto',
  heardWith: number | undefined,
  whoTalks: WhoTalks,
): number | null {
  if (whoTalks === 'manual' || heardWith === undefined) return null;
  const hint = speakerHintFor(speakers, peopleCount);
  return hint === heardWith ? null : hint;
}

/** Lets every voice be named again. */
export function withoutCleared(speakers: SpeakerEdits): SpeakerEdits {
  const { cleared, ...rest } = speakers;
  // The same object comes back when there is nothing to clear.
  return cleared ? rest : speakers;
}
