/*
 * Checks how a clip's pieces, trim and cuts fit together: which bounds apply, what gets stored,
 * saved and restored, and which stretches count as holes. Several tests use toBe on purpose,
 * because the lists are memoised by object and callers rely on getting the same one back. The
 * fixtures are frozen, so a helper that changed its input would fail here.
 */
import { describe, expect, test } from 'vitest';
import { setCut } from '../../../shared/cuts/wordEdits.ts';
import type { Span } from '../../../shared/records/time.ts';
import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { coverageState } from '../words/coverage.ts';
import { clipCuts, NO_CUTS } from './clipCuts.ts';
import { clipDockFigures } from './clipDockFigures.ts';
import * as model from './clipPieces.ts';
import { trimPiece } from './pieces.ts';

const span = (start: number, end: number): Span => ({ start, end });
const pieces = (...spans: [number, number][]) =>
  spans.map(([start, end], i) => ({ id: `piece-${i}`, start, end }));
const whole = frozen({ path: '/a.mp4', durationSec: 60 });
/**
 * Locked because it has both keepAspect and a trim: it may use 0 to 12 of a 90 s source.
 */
const locked = frozen({
  ...whole,
  durationSec: 12,
  sourceDurationSec: 90,
  keepAspect: true,
  trim: span(0, 12),
});

test('a locked clip may use its trim, any other one its whole source', () => {
  expect([model.clipBounds(whole), model.clipSourceSec(whole)]).toEqual([{ minSec: 0, maxSec: 60 }, 60]);
  expect([model.clipBounds(locked), model.clipSourceSec(locked)]).toEqual([{ minSec: 0, maxSec: 12 }, 90]);
  expect(model.clipPieces({ ...whole, trim: span(5, 9) })).toEqual([{ id: 'p0', start: 5, end: 9 }]);
  // The default list is remembered for each clip object, so a spread copy of the clip would get a
  // new one.
  expect(model.clipPieces(whole)).toBe(model.clipPieces(whole));
});

describe('storing a piece list', () => {
  const apart = pieces([12, 15], [17, 20]);
  // 60.0005 is close enough to 60 to count as the whole source, so the old trim is cleared too.
  // Separate pieces give a trim from the smallest start to the largest end, here 12 to 20,
  // whatever their order or gaps. A locked clip keeps its trim in every case.
  test.each([
    ['the whole source', { ...whole, trim: span(10, 20) }, pieces([0, 60.0005]), undefined, undefined],
    ['no list', whole, null, undefined, undefined],
    ['pieces within', { ...whole, trim: span(10, 20) }, apart, apart, span(12, 20)],
    ['pieces that reach both ends', whole, pieces([30, 60], [0, 9]), pieces([30, 60], [0, 9]), undefined],
    ['a locked clip', locked, pieces([0, 5]), pieces([0, 5]), locked.trim],
    ['a locked clip, whole', locked, pieces([0, 12]), undefined, locked.trim],
  ])('%s', (_, clip, next, stored, trim) => {
    expect(model.piecesPatch(clip, next)).toEqual({ pieces: stored, trim });
  });

  test('keeps the trim record when the window stays', () => {
    const clip = { ...whole, trim: span(12, 20) };
    // The pieces span 12 to 20 as before, so the patch has to hand back that very object and not
    // an equal one.
    expect(model.piecesPatch(clip, apart).trim).toBe(clip.trim);
  });
});

test('a piece dragged out to the end of a source of odd length stays within what was transcribed', () => {
  // The length has more than three decimals: an end rounded up to 12.346 would lie past the
  // source.
  const clip = frozen({ durationSec: 12.3456, trim: span(2, 9) });
  const source = model.clipSource(clip, NO_CUTS);
  const next = trimPiece(model.clipPieces(clip), () => source, 'p0', { end: 99 });
  expect(coverageState({ ...clip, ...model.piecesPatch(clip, next) })).toBe('covered');
});

test('a project file keeps pieces that say more than the trim', () => {
  const trimmed = { ...whole, trim: span(5, 9), pieces: pieces([5, 9]) };
  // A single piece equal to the trim adds nothing, so it isn't written. The comparison is with the
  // trim, not with the whole source.
  expect(model.savedPieceFields(trimmed)).toEqual({});
  expect(model.savedPieceFields({ ...trimmed, pieces: pieces([5, 6]) })).toEqual({ pieces: pieces([5, 6]) });
});

test('restored pieces lie within the clip and get new ids', () => {
  // Within the bounds 0 to 12, the first two pieces become 0–5 and 8–12. The third shrinks to
  // 12–12 and is dropped for having no length.
  const saved = { ...locked, pieces: pieces([-1, 5], [8, 20], [12, 14]) };
  const restored = model.restoredPieceFields(frozen(saved));
  expect(restored.pieces).toMatchObject([span(0, 5), span(8, 12)]);
  expect(restored.pieces![0]!.id).toMatch(/^seg-/);
  // Clamping turns 13–20 into 13–12, so no piece is left and the clip falls back to its default
  // one.
  expect(model.restoredPieceFields({ ...locked, pieces: pieces([13, 20]) })).toEqual({ pieces: undefined });
  expect(model.restoredPieceFields(locked)).toEqual({});
});

test('holes are the cuts and what no piece covers', () => {
  const cuts = [span(1, 2)];
  const kept = pieces([8, 10], [0, 5]);
  // The pieces are put in source order first, which leaves 5–8 between them and 10–12 up to the
  // end of the trim. The cuts come first, so the list as a whole isn't sorted by time.
  expect(model.clipHoles({ ...locked, pieces: kept }, cuts)).toEqual([...cuts, span(5, 8), span(10, 12)]);
  const free = { ...whole, durationSec: 12, pieces: kept, trim: span(0, 10) };
  // Here the window ends at 10 with the trim, so there is no hole after the last piece.
  expect(model.clipHoles(free, cuts)).toEqual([...cuts, span(5, 8)]);
  expect(model.clipHoles(whole, cuts)).toBe(cuts);
});

test('the same words and edits give the very same cuts and spans', () => {
  const words = frozen([
    { word: 'a', start: 1, end: 1.5 },
    { word: 'b', start: 3, end: 3.5 },
  ]);
  const edits = setCut(EMPTY_EDITS, [{ text: 'a', start: 1 }], true);
  const cuts = clipCuts(words, edits);
  // The cut reaches 0.12 s past the word on both sides: 1 to 1.5 becomes 0.88 to 1.62.
  expect(cuts).toEqual([span(0.88, 1.62)]);
  expect(clipCuts(words, edits)).toBe(cuts);
  expect(model.clipSpans(whole, cuts)).toBe(model.clipSpans(whole, cuts));
  expect([clipCuts(words), clipCuts(null, edits)]).toEqual([NO_CUTS, NO_CUTS]);
});

test("the dock's view belongs to the source, not to the edited length", () => {
  const figures = clipDockFigures('edit', whole, [span(1, 2)]);
  expect(figures).toMatchObject({ durationSec: 59, totalSec: 59, sourceSec: 60 });
  // The key is made from the source length of 60, not the edited 59, so a cut leaves it as it was.
  expect(figures.cacheKey).toBe(clipDockFigures('edit', whole, NO_CUTS).cacheKey);
  expect(clipDockFigures('edit', null, NO_CUTS)).toMatchObject({ durationSec: 0, sourceSec: 0 });
});
