/*
 * Changes the editor's settings for music, picture grade, framing and export. The operations write
 * straight into the open editor's state, except for choosing a track, which goes through
 * `changeLookLate` because its mode may no longer be the open one. Plain settings are replaced,
 * while the grade and the punch rhythm take patches over their current values.
 */
import { patched } from '../../../shared/general/patched.ts';
import { MUSIC_VOLUME } from '../../../shared/looks/defaultLooks.ts';
import { clampLook, IDENTITY_LOOK, lookPreset } from '../../../shared/looks/pictureLook.ts';
import type { PeopleCount, PunchAmount, PunchRhythm, TrackingMode } from '../../../shared/records/framing.ts';
import type { PictureLook, PicturePreset } from '../../../shared/records/looks.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import type { Bitrate, FrameRate, Resolution, TightenLevel } from '../../../shared/records/renderJob.ts';
import type { GetEditor, SetEditor } from './editorState.ts';
import { changeLookLate } from './lookDoor.ts';

export interface SettingsOperations {
  /** `mode` for a track that was picked in a dialog, behind which another mode may have come up. */
  setMusicTrack(track: string, mode?: ProjectMode): void;
  setMusicVolume(volume: number): void;
  clearMusic(): void;

  setPictureLook(patch: Partial<PictureLook>): void;
  applyLook(preset: PicturePreset): void;
  resetPictureLook(): void;

  setSpeakerTracking(on: boolean): void;
  setSlowZoom(on: boolean): void;
  setTrackingMode(mode: TrackingMode): void;
  setPeopleCount(count: PeopleCount): void;
  setPunchAmount(amount: PunchAmount): void;
  setPunchRhythm(patch: Partial<PunchRhythm>): void;
  setTighten(level: TightenLevel): void;
  setResolution(resolution: Resolution): void;
  setBitrate(bitrate: Bitrate): void;
  setFps(fps: FrameRate): void;
}

/**
 * One of these keys in a patch is enough to drop the preset's name, even if its value is the same
 * as before.
 */
const GRADE = ['exposure', 'contrast', 'saturation', 'fill'] as const;

/** A grade changed by hand no longer goes by the name of a preset; a backdrop does not count. */
function regraded(current: PictureLook, patch: Partial<PictureLook>): PictureLook {
  // Limits are applied after merging, so they hold for the finished look: exposure 2 becomes 1.6.
  const { preset, ...look } = clampLook({ ...current, ...patch });
  // A patch that names a preset itself keeps the name. Over `pop`, `{ exposure: 2 }` loses it and
  // `{ backdrop }` keeps it.
  const isNamed = preset && ('preset' in patch || !GRADE.some((key) => key in patch));
  // Without a name the key is left out altogether, not set to undefined.
  return isNamed ? { ...look, preset } : look;
}

export const settingsOperations = (set: SetEditor, get: GetEditor): SettingsOperations => ({
  // The volume is read when the change is applied, from the look of the mode concerned. A volume
  // of 0 is kept; only missing music gets the default.
  setMusicTrack: (track, mode = get().mode) =>
    changeLookLate(set, mode, ({ music }) => ({ music: { track, volume: music?.volume ?? MUSIC_VOLUME } })),
  // Without music it stays null, as a volume needs a track.
  setMusicVolume: (volume) => set(({ music }) => ({ music: music && patched(music, { volume }) })),
  clearMusic: () => set({ music: null }),

  setPictureLook: (patch) => set(({ pictureLook }) => ({ pictureLook: regraded(pictureLook, patch) })),
  applyLook: (preset) => set(({ pictureLook }) => ({ pictureLook: lookPreset(pictureLook, preset) })),
  resetPictureLook: () => set({ pictureLook: IDENTITY_LOOK }),

  setSpeakerTracking: (speakerTracking) => set({ speakerTracking }),
  setSlowZoom: (slowZoom) => set({ slowZoom }),
  setTrackingMode: (trackingMode) => set({ trackingMode }),
  setPeopleCount: (peopleCount) => set({ peopleCount }),
  setPunchAmount: (punchAmount) => set({ punchAmount }),
  setPunchRhythm: (patch) => set(({ punchRhythm }) => ({ punchRhythm: patched(punchRhythm, patch) })),
  setTighten: (tighten) => set({ tighten }),
  setResolution: (resolution) => set({ resolution }),
  setBitrate: (bitrate) => set({ bitrate }),
  setFps: (fps) => set({ fps }),
});
