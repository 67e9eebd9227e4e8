// The Edit queue with 500 clips and with a tenth of them. An operation must leave most of a display frame (16 ms) to
// the screen, and must keep the record of every clip that it doesn't change: a row draws again when its record changes.
import type { QueueClip } from '../../renderer/lib/queue/queueClip.ts';
import { UNDO_LABEL } from '../../renderer/lib/undo/undoLabels.ts';
import type { NewClip } from '../../renderer/store/editor/queue.ts';
import { useEditor } from '../../renderer/store/editor/useEditor.ts';
import type { PreviewWord } from '../../shared/records/words.ts';

const FRAME_MS = 16;

const words: PreviewWord[] = Array.from({ length: 400 }, (_, i) => ({
  word: `word${i}`,
  start: i / 2,
  end: i / 2 + 0.4,
}));
const clips = (count: number): NewClip[] =>
  Array.from({ length: count }, (_, i) => ({ path: `/v/${i}.mp4`, name: `${i}.mp4`, durationSec: 200 }));

const editor = () => useEditor.getState();
const middle = (): QueueClip => editor().queue[editor().queue.length >> 1]!;

/** One operation on the clip in the middle each; the figure is how many rows may draw again. */
const OPERATIONS: Readonly<Record<string, [rows: number, run: () => void]>> = {
  add: [1, () => editor().addClip({ path: '/v/new.mp4', name: 'new.mp4', durationSec: 9 })],
  select: [0, () => editor().selectClip(middle().id)],
  trim: [
    1,
    () => {
      const { id } = middle();
      editor().beginEditorTrim(id, UNDO_LABEL.trim);
      editor().writePieces(id, [{ id: 'a', start: 1, end: 9 + Math.random() }]);
    },
  ],
  'undo and redo': [
    1,
    () => {
      editor().undoEditor();
      editor().redoEditor();
    },
  ],
  'type a title': [1, () => editor().setText('title', `${Math.random()}`)],
  'move the playhead': [0, () => editor().setPlayhead(Math.random())],
  'remove and restore': [
    0,
    () => {
      const clip = middle();
      const at = editor().queue.indexOf(clip);
      editor().removeClip(clip.id);
      editor().restoreClip(clip, at);
    },
  ],
};

const median = (times: number[]): number => times.toSorted((a, b) => a - b)[times.length >> 1]!;

function timed(run: () => void): number {
  const start = performance.now();
  run();
  return performance.now() - start;
}

function measure(count: number): Map<string, number> {
  const figures = new Map<string, number>();
  const opened: number[] = [];
  const closed: number[] = [];
  const previews = Array.from({ length: count }, () => ({ words, title: 'A title' }));
  for (let i = 0; i < 9; i++) {
    closed.push(timed(() => editor().clearQueue()));
    opened.push(timed(() => editor().restoreQueue(clips(count), previews)));
  }
  figures.set('open a project', median(opened));
  figures.set('clear', median(closed.slice(1)));
  editor().setMode('edit');
  for (const [name, [rows, run]] of Object.entries(OPERATIONS)) {
    const times: number[] = [];
    for (let i = 0; i < 101; i++) {
      const before = new Set(editor().queue);
      times.push(timed(run));
      const drawn = editor().queue.filter((clip) => !before.has(clip)).length;
      if (drawn > rows) throw new Error(`${name}: ${drawn} rows draw again`);
    }
    figures.set(name, median(times));
  }
  return figures;
}

const tenth = measure(50);
for (const [name, ms] of measure(500))
  console.log(
    `${name}: ${((ms / FRAME_MS) * 100).toFixed(2)} % of a frame with 500 clips (at most 50 %), ${(ms / tenth.get(name)!).toFixed(1)} times as long as with 50`,
  );
// Clips that were removed keep their previews for a while: that timer would hold the script.
process.exit(0);
