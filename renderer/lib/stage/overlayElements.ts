import { clamp } from '../../../shared/general/clamp.ts';
import { WM_SCALE_MAX, WM_SCALE_MIN } from '../../../shared/looks/lookKeys.ts';
import type { Position, ProjectLook } from '../../../shared/records/looks.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';

const ELEMENTS = ['caption', 'title', 'wm'] as const;
/** An element that lies over the picture: "wm" is the watermark. */
export type OverlayElement = (typeof ELEMENTS)[number];

type OverlayLooks = Pick<ProjectLook, 'caption' | 'title' | 'watermark'>;

export function isShown({ caption, title, watermark }: OverlayLooks, el: OverlayElement): boolean {
  if (el === 'caption') return caption.enabled !== false;
  return el === 'title' ? title.enabled : watermark.on;
}

/** The patch that shows or hides one element. */
function withShown(looks: OverlayLooks, el: OverlayElement, on: boolean): Partial<OverlayLooks> {
  if (el === 'caption') return { caption: { ...looks.caption, enabled: on } };
  return el === 'title'
    ? { title: { ...looks.title, enabled: on } }
    : { watermark: { ...looks.watermark, on } };
}

export const positionOf = (looks: OverlayLooks, el: OverlayElement) =>
  looks[el === 'wm' ? 'watermark' : el].position;

/** The font size of a caption or title, and the scale of the watermark. */
export const sizeOf = (looks: OverlayLooks, el: OverlayElement): number =>
  el === 'wm' ? (looks.watermark.scale ?? 1) : looks[el].size;

/** The patch that puts an undo step's value back. */
export function withSnap(looks: OverlayLooks, snap: OverlaySnap): Partial<OverlayLooks> {
  const { el } = snap;
  if (!snap.field) return withShown(looks, el, snap.shown);
  const patch = snap.field === 'pos' ? { position: snap.pos } : { size: snap.size };
  if (el === 'caption') return { caption: { ...looks.caption, ...patch } };
  if (el === 'title') return { title: { ...looks.title, ...patch } };
  const { watermark } = looks;
  if (snap.field === 'pos') return { watermark: { ...watermark, position: snap.pos } };
  return { watermark: { ...watermark, scale: clamp(snap.size, WM_SCALE_MIN, WM_SCALE_MAX) } };
}

export function restoreName(el: OverlayElement, mode: ProjectMode) {
  if (el === 'title') return mode === 'street' ? 'Question' : 'Title';
  return el === 'caption' ? 'Captions' : 'Watermark';
}

/** The overlays that are switched off and can be restored. */
export function hiddenOverlays(mode: ProjectMode, looks: OverlayLooks, question = ''): OverlayElement[] {
  if (mode === 'multicam') return [];
  const hasTitle = mode !== 'street' || question.trim() !== '';
  return ELEMENTS.filter((el) => !isShown(looks, el) && (el !== 'title' || hasTitle));
}

/** Which controls for the title's words the inspector shows. */
export type TitleContentKind = 'edit' | 'street' | 'none';

export const titleContentFor = (mode: ProjectMode): TitleContentKind =>
  mode === 'clips' ? 'none' : mode === 'street' ? 'street' : 'edit';

export const removeTooltip = (el: OverlayElement, mode: ProjectMode): string =>
  `Remove the ${restoreName(el, mode).toLowerCase()}${mode === 'clips' ? ' from every clip' : ''}`;

/** One undo step of an overlay: its position, its size or, without a field, whether it shows. */
export type OverlaySnap = { el: OverlayElement; shown: boolean } & (
  | { field?: undefined }
  | { field: 'pos'; pos: Position }
  | { field: 'size'; size: number }
);
