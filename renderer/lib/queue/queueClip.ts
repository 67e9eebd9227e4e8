import type { ReframeTimeline } from '../../../shared/records/framing.ts';
import type { TitleLook } from '../../../shared/records/looks.ts';
import type { Piece } from '../../../shared/records/pieces.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { WordEdits } from '../../../shared/records/words.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';

/** What a clip may own of its title; the title's look and position are shared. */
export type TitleContent = Partial<Pick<TitleLook, 'text' | 'mode' | 'intensity'>>;

/** One clip of the Edit queue. */
export interface QueueClip {
  id: string;
  /** Rendered: an export of it is finished. */
  status: 'draft' | 'rendered';
  /** The media file. */
  path: string;
  name: string;
  /** The file's length, or for a clip sent from Clips the highlight's length. */
  durationSec: number;
  /** The whole file's length, for a clip sent from Clips. */
  sourceDurationSec?: number;
  /** Source seconds. */
  trim?: Span;
  /** With a trim: the clip was handed over with a fixed window, which piece edits never change. */
  keepAspect?: boolean;
  /** In play order; absent: the whole window as one piece. */
  pieces?: readonly Piece[];
  wordEdits?: WordEdits;
  zooms?: readonly Zoom[];
  autoEdited?: boolean;
  /** Automatic zooms the user removed, so that automatic editing doesn't place them again. */
  autoZoomsRemoved?: readonly Span[];
  /** The window an automatic edit trimmed the clip to. */
  autoTrim?: Span;
  /** Display size of the source after rotation. */
  sourceDims?: { width: number; height: number };
  /** Fixed framing carried over from Clips, relative to the highlight's start. */
  reframeTimeline?: ReframeTimeline | null;
  title?: TitleContent;
}
