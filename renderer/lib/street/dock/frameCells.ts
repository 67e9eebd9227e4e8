/*
 * Turns the framing of one interview into what the dock draws: cells for stretches of the same
 * framing, pins for keyframes placed by hand, and marks for changes of shot. The layout document
 * counts in the interview's seconds, and the pieces carry each result into the cut's seconds.
 * Something that was cut away therefore gives no mark, and something that plays twice gives two.
 */
import { isAuto } from '../../../../shared/framing/layoutDoc.ts';
import { FLOAT_NOISE } from '../../../../shared/general/sameValue.ts';
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import type { Span } from '../../../../shared/records/time.ts';
import { layoutRuns } from '../../framing/layoutRuns.ts';
import { PUNCHED_ABOVE } from '../../framing/punchLevels.ts';
import { punchRuns } from '../../framing/punchRuns.ts';
import { projectToMaster } from '../cut/assemble.ts';
import type { StreetPiece } from '../cut/records.ts';
import type { PersonCard } from '../people/personCards.ts';
import { frameCellTheme, type Theme } from '../people/themes.ts';
import { inPieces, type PieceHit } from './inPieces.ts';

type Pieces = readonly StreetPiece[];

/** A stretch of the cut in which the framing stays the same. */
export interface FrameCell extends Span, Theme {
  track: number;
  punched: boolean;
  /** Placed by hand. */
  manual: boolean;
}

/** A keyframe that was placed by hand. */
export interface PinMark extends PieceHit {
  /**
   * These three indices lead back to the keyframe in the layout document, so they hold only for
   * the document that the pins were made from.
   */
  segmentIndex: number;
  regionIndex: number;
  keyframeIndex: number;
}

/** A change of shot, after the segment `lastSeg`. */
interface EdgeMark extends PieceHit {
  lastSeg: number;
}

export const frameCells = (
  doc: LayoutDoc,
  pieces: Pieces,
  sourceId: string,
  cards: readonly PersonCard[],
): FrameCell[] =>
  punchRuns(doc).flatMap((run) => {
    const { layout, track, amount, manual } = run;
    const shown = { ...frameCellTheme(layout, track, cards), track, manual, punched: amount > PUNCHED_ABOVE };
    // The span comes last so that its times in the cut stand in the cell. One run gives as many
    // cells as there are spans.
    return projectToMaster(pieces, sourceId, run).map((span) => ({ ...shown, ...span }));
  });

export const frameCellTip = ({ label, punched, manual }: FrameCell): string =>
  `${label} — ${punched ? 'closer' : "the camera's own framing"}${manual ? ', placed by hand' : ''}`;

/**
 * Keyframes outside their own segment are skipped, with a little room for rounding at both ends.
 * Automatic regions have no pins.
 */
export const projectPins = (doc: LayoutDoc, pieces: Pieces, sourceId: string): PinMark[] =>
  doc.segments.flatMap(({ start, end, regions }, segmentIndex) =>
    regions.flatMap((region, regionIndex) =>
      region.keyframes.flatMap(({ t }, keyframeIndex) =>
        isAuto(region) || t < start - FLOAT_NOISE || t > end + FLOAT_NOISE
          ? []
          : inPieces(pieces, sourceId, t).map((hit) => ({
              ...hit,
              segmentIndex,
              regionIndex,
              keyframeIndex,
            })),
      ),
    ),
  );

/**
 * The end of the last run is left out, since no other shot follows it.
 */
export const projectEdges = (doc: LayoutDoc, pieces: Pieces, sourceId: string): EdgeMark[] =>
  layoutRuns(doc)
    .slice(0, -1)
    .flatMap(({ end, lastSeg }) => inPieces(pieces, sourceId, end).map((hit) => ({ ...hit, lastSeg })));
