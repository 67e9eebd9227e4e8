/*
 * Runs random chains of up to ten framing edits over random timelines and checks that the document
 * still holds together. A table gives the edits one signature, so a generated name and three
 * generated values can call any of them. Each result is the input of the next edit. Identity is
 * checked after each edit, the structure once at the end of the chain.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { isLayoutDocShape } from '../../../shared/framing/isLayoutDocShape.ts';
import { timelineToDoc } from '../../../shared/framing/layoutDoc.ts';
import type { LayoutDoc, LayoutRegion } from '../../../shared/records/framing.ts';
import { always } from '../../../tests/drivers/always.ts';
import { anyTimeline } from '../../../tests/drivers/records/anyTimeline.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { placeOnFace } from './faceBox.ts';
import * as pins from './keyframes.ts';
import { addSpeakerFrom, removeSpeakerFrom, swapSpeakerFrom } from './peopleOnScreen.ts';
import { applyPunch, setPunchAt, setPunchFrom } from './punchIn.ts';
import { retimeBoundary, segmentIndexAt, splitSegmentAt, updateRegion } from './segments.ts';

/** `t` is a source second, `n` a small whole number, `x` a fraction that may lie outside the frame. */
type Edit = (doc: LayoutDoc, t: number, n: number, x: number) => LayoutDoc;

/**
 * An odd `n` asks for the second region, also in a segment that has only one.
 */
const ofRegion =
  (edit: (region: LayoutRegion, t: number, n: number, x: number) => LayoutRegion): Edit =>
  (doc, t, n, x) =>
    updateRegion(doc, segmentIndexAt(doc, t), n % 2, (region) => edit(region, t, n, x));

const EDITS: Record<string, Edit> = {
  add: (doc, t) => addSpeakerFrom(doc, t, doc.sourceWidth, doc.sourceHeight),
  remove: (doc, t, n) => removeSpeakerFrom(doc, t, n % 2, doc.sourceWidth, doc.sourceHeight),
  swap: (doc, t) => swapSpeakerFrom(doc, t, doc.sourceWidth, doc.sourceHeight),
  split: (doc, t) => splitSegmentAt(doc, t).doc,
  boundary: (doc, t, n) => retimeBoundary(doc, n, t),
  // With `n` from 0 to 4 the punch runs from 1 to 2 in steps of 0.25.
  punch: (doc, _, n) => applyPunch(doc, 1 + n / 4),
  punchAt: (doc, t, n) => setPunchAt(doc, t, 1 + n / 4),
  punchFrom: (doc, t, n) => setPunchFrom(doc, t, 1 + n / 4),
  onFace: ofRegion((region) => placeOnFace(region, region.w, region.h, 0.5)),
  pin: ofRegion(pins.addKeyframe),
  move: ofRegion((region, t, _, x) => pins.upsertKeyframe(region, t, x, x)),
  hold: ofRegion((region, t, _, x) => pins.setStaticRegion(region, t, x, x)),
  resize: ofRegion((region, t, n) => pins.zoomKeyframe(region, t, 0.5 + n / 4)),
  takeOver: ofRegion(pins.takeManualControl),
  unpin: ofRegion((region, _, n) => pins.removeKeyframe(region, n)),
  retime: ofRegion((region, t, n) => pins.retimeKeyframe(region, n, t, 0, 20)),
};

/**
 * The values after the name stand in the order of Edit's parameters, since they are spread into
 * the call. Times run from -1 to 20 s and fractions from -0.2 to 1.2, so edits also meet a time
 * before the start and places outside the frame.
 */
const anyEdit = fc.tuple(
  fc.constantFrom(...Object.keys(EDITS)),
  fc.integer({ min: -10, max: 200 }).map((tenths) => tenths / 10),
  fc.nat(4),
  fc.integer({ min: -2, max: 12 }).map((tenths) => tenths / 10),
);

test('any edit leaves its input alone and the framing whole, and is the very same when nothing changed', () => {
  always(
    fc.property(anyTimeline, fc.array(anyEdit, { maxLength: 10 }), (timeline, edits) => {
      let doc = frozen(timelineToDoc(timeline));
      for (const [name, ...given] of edits) {
        const next = frozen(EDITS[name]!(doc, ...given));
        // A new object must carry new content: an edit that rebuilds an equal document fails here.
        if (next !== doc) expect(next).not.toEqual(doc);
        doc = next;
      }
      expect(isLayoutDocShape(doc)).toBe(true);
      let reached = 0;
      for (const { start, end, layout, regions } of doc.segments) {
        // Segments must follow each other from 0 without a gap or an overlap, and each must have a
        // length above zero.
        expect([start, end > start]).toEqual([reached, true]);
        reached = end;
        expect(regions.map(({ slot }) => slot)).toEqual(layout === 'split' ? [0, 1] : [0]);
        for (const { keyframes } of regions) {
          expect(keyframes.length).toBeGreaterThan(0);
          // The sort is stable, so pins at equal times pass in the order they have.
          expect(keyframes).toEqual(keyframes.toSorted((a, b) => a.t - b.t));
        }
      }
      // Edits may divide the time differently, but the framing must still end where the timeline
      // did.
      expect(reached).toBe(timeline.segments.at(-1)!.end);
    }),
    200,
  );
});
