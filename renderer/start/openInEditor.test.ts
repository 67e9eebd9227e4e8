/*
 * Checks that a clip opened from Clips plays and reads the same in Edit, and that later
 * corrections reach both sides. Before each test a fake host serves one six-word recording, which
 * is opened in Clips; a test then changes words, cuts or bounds, calls the openInEditor hook and
 * inspects the queue and preview that Edit got. The stores outlive a single test, so words,
 * vocabulary and queue are put back in between.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { cutSpans } from '../../shared/cuts/cutHoles.ts';
import { startEdgeKey } from '../../shared/cuts/holeEdges.ts';
import { setCut, setGapCut, setHidden } from '../../shared/cuts/wordEdits.ts';
import { EMPTY_EDITS, type TranscriptWord } from '../../shared/records/words.ts';
import { createClipsHost } from '../../tests/drivers/fakeHosts/clipsHost.ts';
import { exportedCut } from '../../tests/drivers/records/exportedCut.ts';
import { highlightOf } from '../../tests/drivers/records/highlightOf.ts';
import { clipCaptionWords, NO_CORRECTIONS } from '../lib/captions/captionWords.ts';
import { quotedWords } from '../lib/clips/correctedWords.ts';
import { clipCuts } from '../lib/pieces/clipCuts.ts';
import { createMediaTable } from '../lib/projects/mediaTable.ts';
import type { QueueClip } from '../lib/queue/queueClip.ts';
import { useVocabulary } from '../store/account/useVocabulary.ts';
import { correctSourceWord } from '../store/captions/correctSourceWord.ts';
import {
  correctionsFor,
  useSourceCorrections,
  withRecordingFixes,
} from '../store/captions/useSourceCorrections.ts';
import { clipsHooks } from '../store/clips/clipsHooks.ts';
import { installClipsMode } from '../store/clips/clipsMode.ts';
import { useClips } from '../store/clips/useClips.ts';
import { editProject } from '../store/editor/editProject.ts';
import { selectedClip } from '../store/editor/queue.ts';
import { useEditor } from '../store/editor/useEditor.ts';
import { usePreview } from '../store/previews/usePreview.ts';
import { getToast } from '../store/shell/toast.ts';
import { installHandOvers } from './handOvers.ts';

const clips = useClips.getState;
let said: TranscriptWord[] = [];

const sent = () => {
  const clip = selectedClip(useEditor.getState())!;
  return { clip, preview: usePreview.getState().byClip[clip.id]! };
};
/**
 * The preview is that of the selected clip, so only a version of that same clip may be passed in.
 */
const played = (clip: QueueClip) =>
  exportedCut({ ...clip, durationSec: clip.sourceDurationSec! }, sent().preview, 'tight');
const textOf = (words: readonly { text: string }[]): string => words.map(({ text }) => text).join(' ');

/** What the clip in Edit reads on its stage. Its export must read the same. */
function editReads(): string {
  const { clip, preview } = sent();
  const { terms } = useVocabulary.getState();
  const { source } = useSourceCorrections.getState();
  const corrections = source ? correctionsFor(source, terms, preview.words) : NO_CORRECTIONS;
  const shown = textOf(
    clipCaptionWords({ preview, edits: clip.wordEdits ?? EMPTY_EDITS, clip, ...corrections }),
  );
  // Runs at every call, so each test that reads the stage also compares the export, with the
  // recording's fixes merged into the clip first.
  expect(textOf(played(withRecordingFixes(clip)).words)).toBe(shown);
  return shown;
}
const clipsRead = (): string =>
  textOf(quotedWords(clips().words, clips().wordEdits, useVocabulary.getState().terms));

beforeAll(() => {
  createClipsHost();
  installClipsMode();
  installHandOvers();
});
beforeEach(async () => {
  vi.useFakeTimers();
  const words = 'I met jon, then jon left.'.split(' ');
  // Word n runs from 100 + n to 100.9 + n, so a tenth of a second lies between neighbours, and the
  // highlight from 99 to 107 holds all six with room at both ends.
  said = words.map((text, at) => ({ text, start: 100 + at, end: 100.9 + at }));
  // A term learned in one test would otherwise change how jon reads in the next.
  useVocabulary.setState({ terms: [] });
  createClipsHost().records.set('/talk.mp4', {
    words: said,
    highlights: [highlightOf('a', 99, 107)],
    runSeq: 1,
  } as never);
  await clips().openSource('/talk.mp4');
});
afterEach(async () => {
  clips().reset();
  useEditor.getState().clearQueue();
  await vi.advanceTimersByTimeAsync(1000);
  vi.useRealTimers();
});

test('a clip plays in Edit what it played in Clips: hidden words are no silence, and cut ones stay cut', async () => {
  const hidden = setHidden(clips().wordEdits, said.slice(2, 4), true);
  clips().setWordEdits(setCut(hidden, [said[0]!], true));
  await clipsHooks.openInEditor!('a');
  expect(editReads()).toBe('met jon left');
  // One unbroken stretch: it begins at 100.9, where the cut “I” ends, and runs on across the
  // hidden words from 102 to 103.9.
  expect(played(sent().clip).stretches).toMatchObject([{ start: 100.9, end: 106.02 }]);
});

test('silences that were cut in Clips stay cut in Edit, beside corrected words and with dragged edges too', async () => {
  // Moving the last three words a second later opens a silence from 102.9 to 104, wide enough for
  // an edge to be dragged inside it.
  const later = said.slice(3).map(({ text, start, end }) => ({ text, start: start + 1, end: end + 1 }));
  const words = [...said.slice(0, 3), ...later];
  useClips.setState({ words });
  const edits = setGapCut(clips().wordEdits, words[2]!, words[3]!, true);
  // The edge is keyed by the word before the silence and moves the start of its hole from 102.9 to
  // 103.3.
  clips().setWordEdits({ ...edits, cutEdges: { [startEdgeKey(words[2]!)]: 103.3 } });
  clips().correctWord(words[2]!, 'John');
  const cut = cutSpans(words, clips().wordEdits);
  expect(cut).toMatchObject([{ start: 103.3 }]);
  await clipsHooks.openInEditor!('a');
  const { clip, preview } = sent();
  expect(clipCuts(preview.words, clip.wordEdits)).toEqual(cut);
});

test('no clip goes to Edit from a recording that was replaced since', async () => {
  createClipsHost().bridge.clipsHash = async () => 'another';
  await clipsHooks.openInEditor!('a');
  expect([useEditor.getState().queue, getToast()?.text]).toEqual([[], expect.stringContaining('replaced')]);
});

test('two quick presses open a clip once', async () => {
  // Both calls are made before either is awaited, so the second can't count on a finished first
  // one.
  await Promise.all([clipsHooks.openInEditor!('a'), clipsHooks.openInEditor!('a')]);
  expect(useEditor.getState().queue).toHaveLength(1);
});

test('a clip that was added by hand has no title to take along', async () => {
  clips().addManual();
  const added = clips().highlights.at(-1)!;
  await clipsHooks.openInEditor!(added.id);
  expect(sent()).toMatchObject({ clip: { name: 'talk-01-Manual clip.mp4' }, preview: { title: '' } });
  expect(sent().clip.title).toBeUndefined();
});

test('a clip takes its framing along, but not one that stops short of a part that was just added', async () => {
  await vi.advanceTimersByTimeAsync(1000);
  await clipsHooks.openInEditor!('a');
  expect(sent().clip.reframeTimeline?.segments).toMatchObject([{ start: 0, end: 8 }]);
  // The clip now lasts 107 - 90 = 17 seconds while its framing covers 8, so it must arrive without
  // any.
  clips().setBounds('a', 90, 107, 'start', null);
  await clipsHooks.openInEditor!('a');
  expect(sent().clip).toMatchObject({ durationSec: 17, reframeTimeline: null });
});

test('corrections pass between Clips and Edit also beside a comma, and after others', async () => {
  clips().correctWord(said[4]!, 'John');
  await clipsHooks.openInEditor!('a');
  // Made after the clip was opened, so it has to reach a clip that is already in Edit.
  clips().correctWord(said[2]!, 'Jonathan');
  expect(editReads()).toBe('I met Jonathan then John left');

  const onStage = (at: number, text: string) => {
    const { word, start } = sent().preview.words[at]!;
    correctSourceWord('edit', { text: word, start }, text);
  };
  onStage(4, 'Joan');
  expect([editReads(), clipsRead()]).toEqual([
    'I met Jonathan then Joan left',
    'I met Jonathan, then Joan left.',
  ]);
  // All three corrections were of a heard jon, so one term is left, with the latest reading; the
  // word at 102 still reads Jonathan, since its own correction outranks the term.
  expect(useVocabulary.getState().terms).toEqual([{ from: 'jon', to: 'Joan' }]);
});

test('words corrected on Edit’s stage stay so in its project, when the recording leaves Clips, and after an undo', async () => {
  await clipsHooks.openInEditor!('a');
  const { clip, preview } = sent();
  useEditor.getState().setWordEdits(clip.id, setCut(clip.wordEdits ?? EMPTY_EDITS, [said[0]!], true));
  const { word, start } = preview.words[2]!;
  correctSourceWord('edit', { text: word, start }, 'John');
  // Keys join the start in milliseconds and the text without its punctuation: “jon,” at 102
  // becomes 102000|jon.
  expect(editProject.build(createMediaTable())).toMatchObject({
    queue: [{ wordEdits: { cut: ['100000|I'], overrides: { '102000|jon': 'John' } } }],
  });
  clips().reset();
  // Only the word at 102 was corrected; the other jon follows it.
  expect(editReads()).toBe('met John then John left');
  // One undo gives back the “I”, though the correction came after that cut, and both Johns stay.
  useEditor.getState().undoEditor();
  expect(editReads()).toBe('I met John then John left');
});
