import { isAddedTrack, isScanTrack } from '../../../shared/framing/tracks.ts';
import type { LayoutDoc, LayoutRegion, LayoutSegment } from '../../../shared/records/framing.ts';
import { trackOrder } from './layoutRuns.ts';

/** The order is fixed: a person's colour is saved as an index into this list. */
export const SPEAKER_COLORS = [
  '#4da3ff',
  '#ffb84d',
  '#7dff8a',
  '#ff6b9d',
  '#ca80ff',
  '#47ffd7',
  '#c2ff47',
  '#ff7661',
] as const;

/** A stretch that shows two people at once. */
export const SPLIT_COLOR = '#9c8cff';

export const paletteColor = (index: number): string => SPEAKER_COLORS.at(index % SPEAKER_COLORS.length)!;

const groupOf = (track: number): number => (isScanTrack(track) ? 2 : isAddedTrack(track) ? 1 : 0);

/** Detected people count first, then those added by hand, then scanned faces; each in order of appearance. */
function speakerIndex(doc: LayoutDoc, track: number): number {
  const tracks = trackOrder(doc);
  const before = tracks.filter((other) => groupOf(other) < groupOf(track)).length;
  return before + Math.max(0, tracks.filter((other) => groupOf(other) === groupOf(track)).indexOf(track));
}

export const speakerColor = (doc: LayoutDoc, track: number): string => paletteColor(speakerIndex(doc, track));

export const speakerLabel = (doc: LayoutDoc, track: number): string =>
  isAddedTrack(track) ? 'Added person' : `Speaker ${speakerIndex(doc, track) + 1}`;

/** What the pane of a split segment is called; null in a single one. */
export const paneLabel = (segment: LayoutSegment, { slot }: LayoutRegion): string | null =>
  segment.layout === 'split' ? (slot === 0 ? 'Top' : 'Bottom') : null;
