/*
 * Tests that a saved look has every field in its right type, as a plain yes or no: nothing is
 * repaired, and `checkProject.ts` refuses the project on a no. The preset part is tested first,
 * then what a project look adds to it.
 */
import { absentOr, isBool, isNum, isRec, isStr } from '../../../shared/general/typeGuards.ts';
import { isOneOf } from '../../../shared/looks/lookKeys.ts';
import { isPresetConfig } from '../../../shared/looks/presetConfig.ts';
import { PUNCH_AMOUNTS } from '../../../shared/records/framing.ts';
import type { ProjectLook } from '../../../shared/records/looks.ts';
import { TIGHTEN_LEVELS } from '../../../shared/records/renderJob.ts';

/**
 * `fill` and `backdrop` are proved to be records first, since their fields are read right after.
 * Numbers are not held to a range.
 */
const isPictureLook = (look: unknown): boolean => {
  if (!isRec(look) || !isRec(look.fill) || !isRec(look.backdrop)) return false;
  const { exposure, contrast, saturation, fill, backdrop, preset } = look;
  return (
    [exposure, contrast, saturation, fill.opacity, backdrop.strength, backdrop.size].every(isNum) &&
    [fill.on, backdrop.on].every(isBool) &&
    [fill.hex, fill.mode].every(isStr) &&
    absentOr(preset, isStr)
  );
};

const isPunchRhythm = (rhythm: unknown): boolean =>
  isRec(rhythm) &&
  isBool(rhythm.reactions) &&
  ['minShotMs', 'crosstalkMs', 'reactionMs', 'reactionSpacingSec', 'restEverySec'].every((key) =>
    isNum(rhythm[key]),
  );

/**
 * Null and a missing field both count as none.
 */
const isTextOrNone = (value: unknown): boolean => value === null || absentOr(value, isStr);

/** The shape alone: the page tests the values before it draws them. */
export function isProjectLook(value: unknown): value is ProjectLook {
  // `isPresetConfig` must come before the destructuring: the fields of `caption`, `watermark` and
  // `music` are read below without another test of their parents.
  if (!isRec(value) || !isPresetConfig(value)) return false;
  const { caption, watermark, music } = value;
  return (
    absentOr(caption.fontFile, isStr) &&
    [watermark.png, watermark.text].every(isTextOrNone) &&
    (music === null || (isStr(music.track) && absentOr(music.volume, isNum))) &&
    [value.speakerTracking, value.trackingMode, value.peopleCount].every((field) => field !== undefined) &&
    isPictureLook(value.pictureLook) &&
    isOneOf(value.tighten, TIGHTEN_LEVELS) &&
    isBool(value.slowZoom) &&
    isOneOf(value.punchAmount, PUNCH_AMOUNTS) &&
    isPunchRhythm(value.punchRhythm)
  );
}
