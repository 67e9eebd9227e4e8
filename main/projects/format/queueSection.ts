/*
 * Checks the queue and its previews, then answers cleaned copies. It works in two passes: the
 * tests refuse the whole section over a fault in a field the clip needs, and only then does
 * `cleanClip` drop or shorten what it can do without. Clips and previews belong together by
 * position, so neither list is filtered.
 */
import { isWordEdits } from '../../../shared/cuts/isWordEdits.ts';
import { isReframeTimeline } from '../../../shared/framing/isReframeTimeline.ts';
import { sanitizeZooms } from '../../../shared/framing/sanitizeZooms.ts';
import { absentOr, isBool, isNum, isRec, isStr } from '../../../shared/general/typeGuards.ts';
import { isOneOf } from '../../../shared/looks/lookKeys.ts';
import { TITLE_INTENSITIES, TITLE_MODES } from '../../../shared/records/looks.ts';
import { PROJECT_SECTION_VERSION } from '../../../shared/records/projectFile.ts';
import { isSpan } from '../../../shared/records/time.ts';
import { sanitizeHighlightAutoEdit } from '../migrateProject.ts';
import {
  capTitle,
  type Fields,
  isWordList,
  namesMedia,
  type SectionCheck,
  withCappedText,
  withoutPaths,
} from './sectionFields.ts';

const isTitleContent = (title: unknown): boolean =>
  isRec(title) &&
  absentOr(title.text, isStr) &&
  absentOr(title.mode, (mode) => isOneOf(mode, TITLE_MODES)) &&
  absentOr(title.intensity, (intensity) => isOneOf(intensity, TITLE_INTENSITIES));

/**
 * `reframeTimeline` need only be a record or null here; its full shape is tested in
 * `DROPPED_UNLESS`, where a fault costs the field and not the file.
 */
const isQueueClip = (clip: unknown, mediaIds: ReadonlySet<string>): clip is Fields =>
  namesMedia(clip, mediaIds) &&
  isStr(clip.name) &&
  isNum(clip.durationSec) &&
  clip.durationSec >= 0 &&
  absentOr(clip.sourceDurationSec, isNum) &&
  absentOr(clip.trim, isSpan) &&
  absentOr(clip.keepAspect, isBool) &&
  absentOr(clip.reframeTimeline, (timeline) => timeline === null || isRec(timeline)) &&
  absentOr(clip.wordEdits, isWordEdits) &&
  absentOr(clip.title, isTitleContent);

/**
 * Null is a clip without a saved preview. The two flags are either true or absent, so a stored
 * false is refused.
 */
const isSavedPreview = (preview: unknown): preview is { title: string } | null =>
  preview === null ||
  (isRec(preview) &&
    isWordList(preview.words, 'word') &&
    isStr(preview.title) &&
    (preview.paid === null || isSpan(preview.paid)) &&
    [preview.verbatim, preview.fillerWords].every((flag) => flag === undefined || flag === true));

/**
 * An empty list is unsound as well, so `pieces: []` is dropped and the clip is left without the
 * field.
 */
const isPieceList = (pieces: unknown): boolean =>
  Array.isArray(pieces) &&
  pieces.length > 0 &&
  pieces.every((piece) => isSpan(piece) && isStr(piece.id) && piece.id !== '' && piece.start < piece.end);

const isSize = (size: unknown): boolean =>
  isRec(size) && [size.width, size.height].every((side) => isNum(side) && side > 0);

/** Fields that a clip can do without: a broken one is dropped, and the file still opens. */
const DROPPED_UNLESS: Readonly<Record<string, (value: unknown) => boolean>> = {
  autoEdited: isBool,
  sourceDims: isSize,
  pieces: isPieceList,
  // Null is kept apart from a missing timeline and survives the cleaning.
  reframeTimeline: (timeline) => timeline === null || isReframeTimeline(timeline),
};

/**
 * Works on a copy, so the parsed input keeps its fields when some are deleted here.
 */
function cleanClip(saved: Fields): Fields {
  const clip = { ...sanitizeHighlightAutoEdit(withoutPaths(saved)) };
  // A missing field fails its test too, but deleting it changes nothing.
  for (const [key, isSound] of Object.entries(DROPPED_UNLESS)) if (!isSound(clip[key])) delete clip[key];
  if (clip.zooms !== undefined) clip.zooms = sanitizeZooms(clip.zooms);
  if (isRec(clip.title)) clip.title = withCappedText(clip.title);
  return clip;
}

/** The section of Edit and of Folder. */
export const queueSection: SectionCheck = (section, mediaIds) => {
  const { sectionVersion, queue, previews } = section;
  if (sectionVersion !== PROJECT_SECTION_VERSION || !Array.isArray(queue) || !Array.isArray(previews))
    return null;
  // Preview 2 belongs to clip 2, so lists of different lengths could not be matched up.
  if (previews.length !== queue.length || !previews.every(isSavedPreview)) return null;
  if (!queue.every((clip) => isQueueClip(clip, mediaIds))) return null;
  return {
    ...section,
    queue: queue.map(cleanClip),
    previews: previews.map((preview) => preview && { ...preview, title: capTitle(preview.title) }),
  };
};
