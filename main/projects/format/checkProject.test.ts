/*
 * Runs whole project files through `parseProjectFile`, each with one value changed. The first
 * table expects a refusal with its exact reason, the second a file that still opens with only the
 * changed value cleaned.
 */
import { expect, test } from 'vitest';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { fileOf, withValue } from '../../../tests/drivers/records/projectDrafts.ts';
import { parseProjectFile } from './checkProject.ts';

const checked = (mode: ProjectMode, path: string, value: unknown) =>
  parseProjectFile(withValue(fileOf(mode), path, value));

// The two clips versions show both sides of the limit: 7 lies above the newest and is
// 'newer-section', while 5 is older and 'malformed', as nothing is migrated here.
test.each<[ProjectMode, string, unknown, string]>([
  ['edit', 'format', 'other', 'not-a-project'],
  ['edit', 'version', 2, 'newer-version'],
  ['edit', 'version', '1', 'malformed'],
  ['edit', 'owner', undefined, 'malformed'],
  ['edit', 'edit.sectionVersion', 2, 'newer-section'],
  ['edit', 'edit.previews', [], 'malformed'],
  ['edit', 'edit.queue.0.mediaId', 'm2', 'malformed'],
  ['edit', 'edit.queue.0.wordEdits.cut', [1], 'malformed'],
  ['bulk', 'media.1', fileOf('bulk').media[0], 'malformed'],
  ['bulk', 'look.punchRhythm.minShotMs', 'soon', 'malformed'],
  ['clips', 'clips.project.version', 7, 'newer-section'],
  ['clips', 'clips.project.version', 5, 'malformed'],
  ['clips', 'clips.project.highlights.0.end', 0, 'malformed'],
  ['multicam', 'multicam.sectionVersion', 3, 'newer-section'],
  ['multicam', 'multicam.cameras', [['m1'], ['m1']], 'malformed'],
])('a %s project whose %s is %j is refused', (mode, path, value, reason) => {
  expect(checked(mode, path, value)).toEqual({ ok: false, reason });
});

const zoom = (start: number, scale: number) => ({
  id: 'z',
  start,
  end: start + 1,
  scale,
  ease: 'snap',
  origin: 'user',
});

// An expected `undefined` stands for a dropped field, since `toEqual` treats such a key as absent.
// Among the zooms, the second starts at 1.5, before the first ends at 2, and the third has another
// scale; only the first stays.
test.each<[ProjectMode, string, unknown, unknown]>([
  ['edit', 'edit.queue.0.zooms', [zoom(1, 1.1), zoom(1.5, 1.1), zoom(3, 1.25)], [zoom(1, 1.1)]],
  ['edit', 'edit.queue.0.pieces', [], undefined],
  ['edit', 'edit.queue.0.path', '/etc/passwd', undefined],
  ['edit', 'edit.queue.0.reframeTimeline', { version: 1 }, undefined],
  ['edit', 'edit.queue.0.title.text', 'x'.repeat(6000), 'x'.repeat(5000)],
  ['edit', 'clips', {}, undefined],
  ['edit', 'unknown', 'stays', 'stays'],
  ['edit', 'media.0.hash', 'A'.repeat(64), 'A'.repeat(64)],
  ['clips', 'clips.project.highlights.0.title', 'x'.repeat(201), 'x'.repeat(200)],
  ['clips', 'clips.project.layouts', { h1: { version: 2 } }, {}],
  ['multicam', 'multicam.cameras', [['m1']], [['m1']]],
])('a %s project opens with its %s cleaned, and nothing else changed', (mode, path, value, cleaned) => {
  // Compares the whole document, so a change to any other field fails the row too.
  expect(checked(mode, path, value)).toEqual({ ok: true, document: withValue(fileOf(mode), path, cleaned) });
});
