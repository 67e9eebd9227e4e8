/*
 * Works out which framing a highlight has, once for the Clips stage and once for the export job.
 * Both paths turn a layout document into a timeline in source seconds, lay the zooms over it and,
 * where zooms have no framing to sit on, make up a centre crop. Only the export then moves the
 * result so that the highlight starts at 0. The stage may also fall back on tracked framing, which
 * the job fields never carry.
 */
import { cutSpans } from '../../../shared/cuts/cutHoles.ts';
import { docToTimeline } from '../../../shared/framing/layoutDoc.ts';
import { shiftTimeline } from '../../../shared/framing/shiftTimeline.ts';
import { centreCropTimeline } from '../../../shared/framing/wholeShot.ts';
import type { Highlight } from '../../../shared/records/clipsProject.ts';
import type { LayoutDoc, ReframeTimeline, TrackingMode } from '../../../shared/records/framing.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';
import { timelineFor } from '../framing/trackedTimeline.ts';
import type { ReframeEntry } from '../queue/previewEntry.ts';
import { wordsInClip } from '../words/clipWords.ts';
import { applyZooms } from '../zooms/applyZooms.ts';
import { zoomsOn } from '../zooms/zoomList.ts';
import type { FramingJobFields, FramingSettings } from './editFraming.ts';

type Timeline = ReframeTimeline | null;
type Doc = LayoutDoc | null | undefined;
type Dims = { width: number; height: number } | null | undefined;
type FramedHighlight = Pick<Highlight, 'start' | 'end' | 'autoEdited' | 'zooms'>;

/** What doesn't play of a highlight. */
export const clipsCutHoles = (
  words: readonly TranscriptWord[],
  edits: WordEdits,
  { start, end }: Span,
): readonly Span[] => cutSpans(wordsInClip(words, start, end), edits);

/** The document being edited, else the one that was saved. */
export const clipsFramingDoc = (live: Doc, saved: Doc): LayoutDoc | null => live ?? saved ?? null;

/** A highlight's framing with its zooms, in source seconds; zooms without any framing go over a centre crop. */
function clipsStageTimeline(
  base: Timeline,
  highlight: FramedHighlight,
  dims: Dims,
  sourceDurationSec: number,
  holes: readonly Span[] = [],
): Timeline {
  // Without zooms the base goes through untouched, even when it is null, so a centre crop is made
  // up for zooms alone.
  if (!zoomsOn(highlight)) return base;
  // The crop covers the whole source and not just the highlight, since zooms are in source
  // seconds. Unknown dimensions leave null, and then the zooms are dropped too.
  const framed = base ?? (dims ? centreCropTimeline(dims.width, dims.height, sourceDurationSec) : null);
  return framed && applyZooms(framed, highlight.zooms ?? [], holes);
}

/** The stage's framing in the time of the exported highlight. */
const clipsExportTimeline = (stage: Timeline, { start, end }: Span): Timeline =>
  stage && shiftTimeline(stage, -start, end - start);

/** The framing that the Clips stage shows for a highlight. */
export function clipsPreviewTimeline(
  highlight: FramedHighlight,
  { live, saved }: { live?: Doc; saved?: Doc },
  entry: Pick<ReframeEntry, 'status' | 'timeline'> | null | undefined,
  mode: TrackingMode,
  dims: Dims,
  sourceDurationSec: number,
  holes: readonly Span[] = [],
): Timeline {
  const doc = clipsFramingDoc(live, saved);
  // With zooms on, the tracked framing is passed over because the job would not carry it: the
  // stage then shows the same centre crop that clipsJobFields exports.
  const preview = entry?.status === 'ready' && !zoomsOn(highlight) ? entry.timeline : null;
  // The tracking mode applies to the preview only, with the highlight as its window; a document is
  // shown as it was edited.
  const base = doc ? docToTimeline(doc) : preview && timelineFor(preview, mode, highlight);
  return clipsStageTimeline(base, highlight, dims, sourceDurationSec, holes);
}

export function clipsJobFields(
  highlight: FramedHighlight,
  settings: FramingSettings,
  {
    doc,
    dims,
    sourceDuration,
    holes = [],
  }: { doc: Doc; dims: Dims; sourceDuration: number; holes?: readonly Span[] },
): FramingJobFields {
  const zoomed = zoomsOn(highlight);
  const { start, end } = highlight;
  const carried = (): Timeline => {
    // A highlight from 30 to 45 gives an offset of -30 and an end of 15, so the job's timeline
    // runs from 0 to 15.
    if (!zoomed) return doc ? docToTimeline(doc, { offsetSec: -start, endSec: end - start }) : null;
    // The document stays in source seconds until the zooms are on it. Shifted first, a zoom at 33
    // to 35 would miss a timeline that ends at 15.
    const base = doc ? docToTimeline(doc) : null;
    return clipsExportTimeline(clipsStageTimeline(base, highlight, dims, sourceDuration, holes), highlight);
  };
  // The synthetic flag has to agree with the centre crop case of clipsStageTimeline: zooms on, no
  // document, known dimensions. Without dimensions there is no timeline to flag.
  return {
    tighten: highlight.autoEdited ? 'off' : settings.tighten,
    slowZoom: !zoomed && settings.speakerTracking && settings.slowZoom,
    reframeTimeline: carried(),
    reframeSynthetic: zoomed && !doc && !!dims,
  };
}
