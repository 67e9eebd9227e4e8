import type { SavedFraming } from '../../../shared/records/clipsProject.ts';
import type { LayoutDoc, ReframeCrop } from '../../../shared/records/framing.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { ReframeEntry } from '../queue/previewEntry.ts';

const FRAMING_SAVE_MARGIN_SEC = 1;

/** Holds the first and the last frame of a document over whatever it lacks of a stretch; else the same document. */
export function stretchedOver(doc: LayoutDoc, { start, end }: Span): LayoutDoc {
  const [first, last] = [doc.segments[0], doc.segments.at(-1)];
  if (!first || !last || (first.start <= start && last.end >= end)) return doc;
  const segments = doc.segments.map((segment) => ({
    ...segment,
    ...(segment === first && { start: Math.min(start, first.start) }),
    ...(segment === last && { end: Math.max(end, last.end) }),
  }));
  return { ...doc, segments };
}

/** The samples near a stretch, and one more on either side so that the movement at its ends stays the same. */
function around<S extends { t: number }>(samples: S[], { start, end }: Span): S[] {
  const from = samples.findLastIndex(({ t }) => t < start - FRAMING_SAVE_MARGIN_SEC);
  const to = samples.findIndex(({ t }) => t > end + FRAMING_SAVE_MARGIN_SEC);
  return samples.slice(Math.max(0, from), to < 0 ? undefined : to + 1);
}

/** The record is built after every change: an entry is cut down once. */
const saved = new WeakMap<ReframeEntry, SavedFraming>();

/** What the record keeps of a framing preview. */
export function savedFramingOf(entry: ReframeEntry | undefined): SavedFraming | null {
  if (entry?.status !== 'ready' || !entry.timeline || !entry.trim || entry.punchKey) return null;
  const { timeline, trim, maxPeople } = entry;
  const cut = (crop: ReframeCrop): ReframeCrop => ({
    ...crop,
    keyframes: around(crop.keyframes, trim),
    ...(crop.face && { face: around(crop.face, trim) }),
  });
  if (!saved.has(entry)) {
    const segments = timeline.segments.map((segment) => ({ ...segment, crops: segment.crops.map(cut) }));
    saved.set(entry, { start: trim.start, end: trim.end, maxPeople, timeline: { ...timeline, segments } });
  }
  return saved.get(entry)!;
}

export const restoredPreview = ({ start, end, maxPeople, timeline }: SavedFraming): ReframeEntry => ({
  status: 'ready',
  timeline,
  maxPeople,
  punchKey: null,
  trim: { start, end },
});
