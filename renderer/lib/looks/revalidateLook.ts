/*
 * Fits the look of an opened project to this machine. Music, watermark and texts first go through
 * `safeMusic`, `safeWatermark` and `safeText`, and only what these leave is looked up through
 * `LookIo`, so a path they reject never reaches the host. Losses are measured against the look as
 * saved, with at most one notice for each kind.
 */
import { FONT_PAIRS } from '../../../shared/looks/lookValidation.ts';
import { clampLook } from '../../../shared/looks/pictureLook.ts';
import { safeMusic, safeText, safeWatermark } from '../../../shared/looks/safeLooks.ts';
import type { ProjectLook } from '../../../shared/records/looks.ts';
import type { MediaStat } from '../../../shared/records/projectFile.ts';
import { type FontIo, usableFonts } from './usableFonts.ts';

export const NOTICE_MUSIC = "This project's music track wasn't found.";
export const NOTICE_WATERMARK = "This project's watermark image wasn't found.";
export const NOTICE_FONTS = "Some fonts in this project couldn't be loaded, so the default is shown.";

export interface LookIo extends FontIo {
  mediaStat(paths: string[]): Promise<MediaStat[]>;
  imageDataUrl(path: string): Promise<string | null>;
}

type Texts = Pick<ProjectLook, 'caption' | 'title'>;

/**
 * Sees only families that `safeText` took away; those that couldn't be loaded come as
 * `fonts.failed`. A family that was never set isn't a loss.
 */
const lostFamily = (before: Texts, after: Texts): boolean =>
  FONT_PAIRS.some(([family]) =>
    (['caption', 'title'] as const).some((text) => before[text][family] && !after[text][family]),
  );

/**
 * A failed lookup and an empty answer both count as missing.
 */
export const mediaExists = async (track: string, io: Pick<LookIo, 'mediaStat'>): Promise<boolean> =>
  (await io.mediaStat([track]).catch(() => []))[0]?.exists === true;

/** The look of an opened project, as far as it is safe and usable on this machine, and what was lost. */
export async function revalidateLook(
  look: ProjectLook,
  io: LookIo,
): Promise<{ look: ProjectLook; wmPreviewUrl: string | null; notices: string[] }> {
  const music = safeMusic(look.music);
  const watermark = safeWatermark(look.watermark);
  const safe = safeText(look.caption, look.title);
  // The three lookups run side by side, and a failed track or picture lookup becomes a loss
  // instead of rejecting the whole look.
  const [hasMusic, wmPreviewUrl, fonts] = await Promise.all([
    music && mediaExists(music.track, io),
    watermark.png ? io.imageDataUrl(watermark.png).catch(() => null) : null,
    usableFonts(safe, io),
  ]);
  // Judged by the saved path, so one that `safeWatermark` removed counts as lost too.
  const lostPicture = Boolean(look.watermark.png) && !wmPreviewUrl;
  const notices = [
    ...(look.music && !hasMusic ? [NOTICE_MUSIC] : []),
    ...(lostPicture ? [NOTICE_WATERMARK] : []),
    ...(fonts.failed || lostFamily(look, safe) ? [NOTICE_FONTS] : []),
  ];
  return {
    look: {
      ...look,
      caption: fonts.caption,
      title: fonts.title,
      pictureLook: clampLook(look.pictureLook),
      music: hasMusic ? music : null,
      watermark: lostPicture ? { ...watermark, png: null } : watermark,
    },
    wmPreviewUrl,
    notices,
  };
}
