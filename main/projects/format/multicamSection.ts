/*
 * Accepts or refuses the multicam section as it stands, without cleaning it; cameras may be a flat
 * list of media ids or a list of files for each camera.
 */
import { absentOr, isListOf, isRec, isStrArr } from '../../../shared/general/typeGuards.ts';
import {
  MULTICAM_LIST_SECTION_VERSION,
  PROJECT_SECTION_VERSION,
} from '../../../shared/records/projectFile.ts';
import type { SectionCheck } from './sectionFields.ts';

function multicamCamerasOk(cameras: unknown, mediaIds: ReadonlySet<string>): boolean {
  if (isStrArr(cameras)) return cameras.every((id) => mediaIds.has(id));
  if (!isListOf(cameras, isStrArr) || cameras.some((files) => files.length === 0)) return false;
  const ids = cameras.flat();
  // No file may serve twice: `[['m1'], ['m1']]` flattens to two ids but a set of one, and is
  // refused.
  return new Set(ids).size === ids.length && ids.every((id) => mediaIds.has(id));
}

/** The page cleans the fields of `controls` and `mix` when it applies them. */
export const multicamSection: SectionCheck = (section, mediaIds) =>
  (section.sectionVersion === PROJECT_SECTION_VERSION ||
    section.sectionVersion === MULTICAM_LIST_SECTION_VERSION) &&
  multicamCamerasOk(section.cameras, mediaIds) &&
  [section.controls, section.mix].every(isRec) &&
  absentOr(section.plan, (plan) => isRec(plan) && Array.isArray(plan.cameras))
    ? section
    : null;
