import { patched } from '../../../shared/general/patched.ts';
import type { Highlight, HighlightStatus } from '../../../shared/records/clipsProject.ts';
import { roundMs } from '../../../shared/records/time.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';
import {
  type Anchor,
  clampBounds,
  clampRegion,
  snapToWordEdge,
  splitRefusalReason,
} from '../../lib/clips/highlightBounds.ts';
import { approvable } from '../../lib/clips/highlights.ts';
import { manualHighlight, splitHighlight } from '../../lib/clips/madeHighlights.ts';
import { limitTitle } from '../../lib/clips/readHighlights.ts';
import { changeClip } from '../../lib/queue/clipEdit.ts';
import { UNDO_LABEL, type UndoLabel } from '../../lib/undo/undoLabels.ts';
import { withZooms } from '../../lib/zooms/zoomList.ts';
import { ownLayoutOf } from './autosave.ts';
import type { ClipsFields, ClipsHistory, GetClips, SetClips } from './clipsState.ts';
import { clipsSteps, snapshotOf } from './clipsSteps.ts';
import { highlightById } from './selectors.ts';

/** `setBounds` and `writeHighlightZooms` push no undo step: a drag pushes one with `beginClipsEdit` at its first move. */
export interface HighlightOperations {
  /** Answers the history as it was: the mark for `cancelClipsEdit`. */
  beginClipsEdit(label: string): ClipsHistory;
  /** One undo step, and none when `write` changes nothing. */
  editClips(label: string, write: () => void): void;
  /** Drops the step again when nothing changed since the mark. */
  cancelClipsEdit(mark: ClipsHistory): void;
  undoClips(): void;
  redoClips(): void;
  /** Approves, or takes the approval back. */
  approve(id: string): void;
  /** Answers how many were approved. */
  approveAll(minScore?: number): number;
  remove(id: string): void;
  restore(id: string): void;
  setHighlightTitle(id: string, text: string): void;
  /** The edge opposite the anchor snaps to a word edge within `snapSec`. */
  setBounds(id: string, start: number, end: number, anchor: Anchor, snapSec: number | null): void;
  revertToAi(id: string): void;
  addManual(): void;
  /** False when the highlight can't be split there. */
  splitHighlightAt(id: string, sourceSec: number): boolean;
  /** `continuing`: a drag has pushed its step already. */
  setRegion(start: number, end: number, continuing?: boolean): void;
  clearRegion(): void;
  writeHighlightZooms(id: string, zooms: readonly Zoom[]): void;
  editHighlightZooms(id: string, zooms: readonly Zoom[], label: UndoLabel): void;
}

let madeByHand = 0;
const newId = (): string => `m${++madeByHand}-${Date.now()}`;

export function highlightOperations(set: SetClips, get: GetClips): HighlightOperations {
  const steps = clipsSteps(set, get);
  const begin = (label: string) => steps.begin(snapshotOf(get()), label);
  const edit = (label: string, write: () => void): void => steps.edit(snapshotOf(get()), label, write);

  /** One undo step, when it has a label. */
  function write(
    label: UndoLabel | null,
    highlights: readonly Highlight[],
    more?: Partial<ClipsFields>,
  ): void {
    if (highlights === get().highlights) return;
    const put = () => set({ highlights, ...more });
    if (label) edit(label, put);
    else put();
  }

  const change = (label: UndoLabel | null, id: string, edit: (highlight: Highlight) => Highlight): void =>
    write(label, changeClip(get().highlights, id, edit));

  const setStatus = (label: UndoLabel, id: string, status: HighlightStatus): void =>
    change(label, id, (highlight) => patched(highlight, { status }));

  return {
    beginClipsEdit: begin,
    editClips: edit,
    cancelClipsEdit: steps.cancel,
    undoClips: steps.undo,
    redoClips: steps.redo,

    approve: (id) =>
      setStatus(
        UNDO_LABEL.clipApprove,
        id,
        highlightById(get(), id)?.status === 'approved' ? 'pending' : 'approved',
      ),
    remove: (id) => setStatus(UNDO_LABEL.clipRemove, id, 'deleted'),
    restore: (id) => setStatus(UNDO_LABEL.clipRestore, id, 'pending'),

    approveAll(minScore) {
      const { highlights } = get();
      const targets = approvable(highlights, minScore);
      const approved = (one: Highlight): Highlight =>
        targets.includes(one) ? { ...one, status: 'approved' } : one;
      if (targets.length > 0) write(UNDO_LABEL.clipApproveAll, highlights.map(approved));
      return targets.length;
    },

    setHighlightTitle(id, text) {
      const title = limitTitle(text.trim());
      change(UNDO_LABEL.clipTitle, id, (highlight) =>
        title === highlight.title.trim() ? highlight : { ...highlight, title, titleEdited: true },
      );
    },

    setBounds(id, from, to, anchor, snapSec) {
      const { words, durationSec } = get();
      const snapped = (sec: number) => (snapSec === null ? sec : snapToWordEdge(sec, words, snapSec));
      // Snapping the anchor too would move an edge that nobody touched into the first word's breath.
      const [start, end] = anchor === 'end' ? [snapped(from), to] : [from, snapped(to)];
      change(null, id, (highlight) => {
        const moved = patched(highlight, clampBounds(start, end, durationSec, anchor));
        if (moved === highlight) return highlight;
        // As if it had never been dragged, so that a drag out and back leaves nothing to undo.
        const isBack = moved.start === moved.aiStart && moved.end === moved.aiEnd;
        return { ...moved, userEdited: !isBack || ownLayoutOf(get(), id) !== null };
      });
    },

    revertToAi: (id) =>
      change(UNDO_LABEL.clipRevert, id, (highlight) => {
        const { aiStart: start, aiEnd: end } = highlight;
        if (start === null || end === null) return highlight;
        return patched(highlight, { start, end, userEdited: ownLayoutOf(get(), id) !== null });
      }),

    addManual() {
      const { highlights, playhead, words, durationSec, sourcePath } = get();
      if (!sourcePath) return;
      const added = manualHighlight(newId(), playhead, words, durationSec);
      write(UNDO_LABEL.clipAdd, [...highlights, added], { selectedId: added.id });
    },

    splitHighlightAt(id, sourceSec) {
      const { highlights, savedLayouts } = get();
      const whole = highlightById(get(), id);
      if (!whole || splitRefusalReason(whole.start, whole.end, sourceSec)) return false;
      const halves = splitHighlight(whole, roundMs(sourceSec), newId());
      const framing = ownLayoutOf(get(), id);
      write(UNDO_LABEL.clipSplit, highlights.toSpliced(highlights.indexOf(whole), 1, ...halves), {
        selectedId: id,
        // Else the second half would lose the framing that was placed on it by hand.
        ...(framing && { savedLayouts: { ...savedLayouts, [halves[1].id]: framing } }),
      });
      return true;
    },

    setRegion(start, end, continuing = false) {
      const region = clampRegion(start, end, get().durationSec);
      const present = get().region;
      if (!region || (region.start === present?.start && region.end === present.end)) return;
      if (continuing) set({ region });
      else edit(UNDO_LABEL.searchRange, () => set({ region }));
    },

    clearRegion() {
      edit(UNDO_LABEL.searchRange, () => set({ region: null }));
    },

    writeHighlightZooms: (id, zooms) => change(null, id, (highlight) => withZooms(highlight, zooms)),
    editHighlightZooms: (id, zooms, label) => change(label, id, (highlight) => withZooms(highlight, zooms)),
  };
}
