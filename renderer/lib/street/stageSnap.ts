import type { StreetInterviewOptions } from '../../../shared/looks/streetOptions.ts';
import type { Position } from '../../../shared/records/looks.ts';

/** Where the question's title and picture stand on the stage: what one undo step of it holds. */
export type StageSnap = Pick<StreetInterviewOptions, 'titlePos' | 'titleScale' | 'imagePos' | 'imageScale'>;

export const stageSnap = ({ titlePos, titleScale, imagePos, imageScale }: StageSnap): StageSnap => ({
  titlePos,
  titleScale,
  imagePos,
  imageScale,
});

const isSamePlace = (a: Position, b: Position): boolean => a.cx === b.cx && a.cy === b.cy;

export const sameStageSnap = (a: StageSnap, b: StageSnap): boolean =>
  isSamePlace(a.titlePos, b.titlePos) &&
  isSamePlace(a.imagePos, b.imagePos) &&
  a.titleScale === b.titleScale &&
  a.imageScale === b.imageScale;
