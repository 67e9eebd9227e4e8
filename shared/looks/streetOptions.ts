import type { Position } from '../records/looks.ts';
import { DEFAULT_IMAGE_TRANSITION, type ImageTransition, isImageTransition } from './imageTransitions.ts';
import { isPlainObj } from './lookKeys.ts';
import { numberWithin } from './numberWithin.ts';
import { MAX_SCALE, MIN_SCALE } from './placement.ts';
import { safePosition } from './safePosition.ts';

/** The setup of a video that puts one question to many people. */
export interface StreetInterviewOptions {
  mode: 'street_interview';
  questionTitle: string;
  questionText: string;
  referenceImagePath: string | null;
  imageTransition: ImageTransition;
  minShotMs: number;
  crosstalkMs: number;
  /** How long the picture stays after its entrance; not read while `imageStay` is on. */
  revealHoldSec: number;
  /** The picture stays to the end. */
  imageStay: boolean;
  titlePos: Position;
  titleScale: number;
  imagePos: Position;
  imageScale: number;
}

const MAX_TITLE = 200;
const MAX_QUESTION = 400;
export const MIN_HOLD_SEC = 0.5;
export const MAX_HOLD_SEC = 15;

const DEFAULT_TITLE_POS: Position = Object.freeze({ cx: 0.5, cy: 0.08 });
const DEFAULT_TITLE_SCALE = 0.62;
const DEFAULT_IMAGE_POS: Position = Object.freeze({ cx: 0.5, cy: 0.42 });

export const DEFAULT_STREET_INTERVIEW: StreetInterviewOptions = Object.freeze({
  mode: 'street_interview',
  questionTitle: '',
  questionText: '',
  referenceImagePath: null,
  imageTransition: DEFAULT_IMAGE_TRANSITION,
  minShotMs: 800,
  crosstalkMs: 500,
  revealHoldSec: 3,
  imageStay: true,
  titlePos: DEFAULT_TITLE_POS,
  titleScale: DEFAULT_TITLE_SCALE,
  imagePos: DEFAULT_IMAGE_POS,
  imageScale: 1,
});

const asText = (value: unknown, length: number): string =>
  typeof value === 'string' ? value.slice(0, length) : '';

/** Reads a setup from storage, a project file or a patched record; never fails. */
export function parseStreetInterviewOptions(raw: unknown): StreetInterviewOptions {
  const from = isPlainObj(raw) ? raw : {};
  const defaults = DEFAULT_STREET_INTERVIEW;
  const number = (key: 'minShotMs' | 'crosstalkMs' | 'revealHoldSec', low: number, high: number) =>
    numberWithin(from[key], low, high, defaults[key]);
  const scale = (key: 'titleScale' | 'imageScale') =>
    numberWithin(from[key], MIN_SCALE, MAX_SCALE, defaults[key]);
  const path = from.referenceImagePath;
  return {
    mode: 'street_interview',
    questionTitle: asText(from.questionTitle, MAX_TITLE),
    questionText: asText(from.questionText, MAX_QUESTION),
    referenceImagePath: typeof path === 'string' && path !== '' ? path : null,
    imageTransition: isImageTransition(from.imageTransition)
      ? from.imageTransition
      : DEFAULT_IMAGE_TRANSITION,
    minShotMs: number('minShotMs', 300, 5000),
    crosstalkMs: number('crosstalkMs', 0, 3000),
    revealHoldSec: number('revealHoldSec', MIN_HOLD_SEC, MAX_HOLD_SEC),
    imageStay: typeof from.imageStay === 'boolean' ? from.imageStay : defaults.imageStay,
    titlePos: safePosition(from.titlePos, defaults.titlePos),
    titleScale: scale('titleScale'),
    imagePos: safePosition(from.imagePos, defaults.imagePos),
    imageScale: scale('imageScale'),
  };
}
