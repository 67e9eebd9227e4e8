import { cameraCoverage, hasSeveralFiles, masterAudioIndex } from '../../../../shared/multicam/cameras.ts';
import { MULTICAM_MIN_SYNC_CONFIDENCE } from '../../../../shared/multicam/limits.ts';
import { PLAN_UNREADABLE_IO } from '../../../../shared/multicam/messages.ts';
import type {
  AnalysedCamera,
  AudioCameraAnswer,
  MulticamAnalysis,
} from '../../../../shared/records/multicam.ts';
import { type Span, secondsBetween } from '../../../../shared/records/time.ts';
import { basename } from '../../format/basename.ts';
import { listNames } from '../../format/listNames.ts';

/** How much earlier than the master a sound camera may stop. */
const SOUND_SLACK_SEC = 0.05;

/** The camera whose sound is used; before an analysis that is the first one. */
export const soundIndex = (analysis: MulticamAnalysis | null): number =>
  analysis ? masterAudioIndex(analysis) : 0;

/** Whether a camera's sound spans the whole master. `durationSec` is 0 while its length isn't known. */
export function soundCovers(camera: AnalysedCamera, master: Span, durationSec: number): boolean {
  if (camera.offsetSec + master.start < 0) return false;
  const reaches = (endSec: number) => secondsBetween(endSec, master.end) <= SOUND_SLACK_SEC;
  if (hasSeveralFiles(camera)) return (cameraCoverage(camera) ?? []).some(([, end]) => reaches(end));
  return durationSec <= 0 || reaches(durationSec - camera.offsetSec);
}

type SoundRefusal = Extract<AudioCameraAnswer, { ok: false }>['reason'];

const SOUND_REFUSALS: Readonly<Record<SoundRefusal, string>> = {
  busy: 'Wait for the current run to finish, then choose again.',
  incomplete: 'Choose the sound once the analysis finishes.',
  coverage: "That camera starts after the recording does, so its sound can't be used.",
  changed: 'The cameras changed since they were analysed. Analyse again first.',
  unreadable: PLAN_UNREADABLE_IO,
};

export const soundRefusalText = (reason: SoundRefusal): string => SOUND_REFUSALS[reason];

/** The sound camera is the clock that the others are moved against. */
export const canNudge = (camera: AnalysedCamera | undefined, isSoundCamera: boolean): boolean =>
  !!camera && !isSoundCamera;

/** The names of a camera's uncertain files when only its clock placed them and its sound placed another; else null. */
export function clockPlacedOnly(camera: AnalysedCamera | undefined): string[] | null {
  const files = camera?.segments ?? [];
  const uncertain = files.filter((file) => file.syncConfidence < MULTICAM_MIN_SYNC_CONFIDENCE);
  if (uncertain.length === 0 || uncertain.some((file) => file.placedBy !== 'metadata')) return null;
  const isSynced = files.some((file) => file.placedBy !== 'metadata');
  return isSynced ? uncertain.map((file) => basename(file.path)) : null;
}

export function clockPlacedLine(names: readonly string[]): string {
  const [were, them] = names.length === 1 ? ['was', 'it'] : ['were', 'them'];
  return `${listNames(names)} ${were} placed by the camera's clock. Check ${them} in the mixer; a nudge moves all of this camera's files.`;
}

/** The user's pick when it names a camera, else the camera that the engine saw as the wide one, else -1. */
export function resolveWide(
  wideIndex: number | null,
  cameras?: readonly Pick<AnalysedCamera, 'role'>[],
): number {
  if (wideIndex !== null && wideIndex >= 0 && (!cameras || wideIndex < cameras.length)) return wideIndex;
  return cameras?.findIndex(({ role }) => role === 'wide') ?? -1;
}
