import { absentOr } from '../general/typeGuards.ts';
import { TRACKING_MODES } from '../records/framing.ts';
import type { PresetConfig, StylePreset } from '../records/looks.ts';
import { isOneOf, isPlainObj } from './lookKeys.ts';

/** The shape of a style; its values pass `withKnownLook` before they are drawn or applied. */
export const isPresetConfig = (value: unknown): value is PresetConfig =>
  isPlainObj(value) &&
  typeof value.style === 'string' &&
  isPlainObj(value.caption) &&
  typeof value.caption.font === 'string' &&
  isPlainObj(value.caption.position) &&
  isPlainObj(value.title) &&
  isPlainObj(value.watermark) &&
  (value.music === null || isPlainObj(value.music)) &&
  absentOr(value.speakerTracking, (flag) => typeof flag === 'boolean') &&
  absentOr(value.trackingMode, (mode) => isOneOf(mode, TRACKING_MODES)) &&
  absentOr(value.peopleCount, (count) => ['auto', 1, 2, 3, 4].includes(count as string | number)) &&
  absentOr(value.titleLook, (name) => typeof name === 'string');

export const isStylePreset = (value: unknown): value is StylePreset =>
  isPlainObj(value) && typeof value.name === 'string' && isPresetConfig(value.config);
