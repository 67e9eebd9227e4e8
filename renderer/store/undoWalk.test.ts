/*
 * Walks through changes in each of the five modes and checks that undo gives back the earlier
 * states. Each test passes `walkAndUndo` a `begin`, which rebuilds the starting state and returns
 * the named changes, and a `state`, which picks out what must come back. A `Draw` supplies a time
 * `sec` and a number `n`, and the helpers here turn those into a word, an item or a drag. The
 * stores are shared by the whole file, so each test first clears what an earlier one left.
 */
import { afterAll, beforeAll, beforeEach, test, vi } from 'vitest';
import { setCut, setHidden } from '../../shared/cuts/wordEdits.ts';
import { wholeShotDoc } from '../../shared/framing/wholeShot.ts';
import { EMPTY_EDITS, type WordEdits } from '../../shared/records/words.ts';
import { createClipsHost } from '../../tests/drivers/fakeHosts/clipsHost.ts';
import { createStreetHost, interview } from '../../tests/drivers/fakeHosts/streetHost.ts';
import { highlightOf } from '../../tests/drivers/records/highlightOf.ts';
import { type Draw, walkAndUndo } from '../../tests/drivers/undoWalk.ts';
import { movedBox, pinnedSegment } from '../lib/framing/boxEdits.ts';
import { streetLayoutKey } from '../lib/framing/layoutKeys.ts';
import { clipPieces } from '../lib/pieces/clipPieces.ts';
import { movePiece, trimPiece } from '../lib/pieces/pieces.ts';
import { commitPieces, removePieceNamed, resetPieces, splitAt } from '../lib/pieces/pieceTarget.ts';
import type { EditableClip } from '../lib/queue/clipEdit.ts';
import * as zooming from '../lib/zooms/zoomList.ts';
import { useVocabulary } from './account/useVocabulary.ts';
import { installClipsMode } from './clips/clipsMode.ts';
import { framingKeyOf } from './clips/selectors.ts';
import { useClips } from './clips/useClips.ts';
import { vocabularySteps } from './clips/vocabularySteps.ts';
import { installEditorUndo } from './editor/editorUndo.ts';
import { editPieceTarget } from './editor/pieceTarget.ts';
import { useEditor } from './editor/useEditor.ts';
import { bulkPieceTarget, installBulkMode } from './folder/bulkMode.ts';
import { useBulk } from './folder/useBulk.ts';
import { editLayout, editRegion } from './framing/editLayout.ts';
import { useLayoutDoc } from './framing/useLayoutDoc.ts';
import { installMulticamMode } from './multicam/multicamMode.ts';
import { startCutMove, startTrimMove } from './multicam/trackGestures.ts';
import { useMulticam } from './multicam/useMulticam.ts';
import { removeVideo } from './queue/removeVideo.ts';
import {
  beginOverlayGesture,
  installOverlayUndo,
  removeOverlay,
  restoreOverlay,
} from './stage/overlayEdits.ts';
import { replaceOverlayHistory } from './stage/useOverlays.ts';
import { installStreetStore } from './street/installStreetStore.ts';
import { setStreet, streetFields, turnsOf } from './street/streetState.ts';
import { useStreet } from './street/useStreet.ts';

/**
 * The getters are kept, not their results: each call reads the store afresh, so a change sees what
 * the previous one left.
 */
const [editor, bulk, clips, mixer, street] = [
  useEditor.getState,
  useBulk.getState,
  useClips.getState,
  useMulticam.getState,
  useStreet.getState,
];
/**
 * Length in seconds of the clips, of the multi-cam master and of the word list, which has one word
 * per second.
 */
const END = 20;
const words = Array.from({ length: END }, (_, i) => ({ text: `w${i}`, start: i, end: i + 0.8 }));
/**
 * Second 7.4 gives `w7`. Second 20 would be index 20, one past the last word, so it is held at 19.
 */
const wordAt = ({ sec }: Draw) => words[Math.min(END - 1, Math.floor(sec))]!;
/**
 * Wraps round the list: `n` 5 among 3 items takes index 2. An empty list gives undefined, as the
 * divisor is kept at 1.
 */
const pick = <T>(items: readonly T[], { n }: Draw): T | undefined => items[n % Math.max(1, items.length)];

/**
 * One number chooses both the kind of edit and its flag: 4 hides with true, 5 hides with false, 2
 * cuts with true and 3 cuts with false.
 */
const struck = (edits: WordEdits | undefined, draw: Draw): WordEdits =>
  (draw.n > 3 ? setHidden : setCut)(edits ?? EMPTY_EDITS, [wordAt(draw)], draw.n % 2 === 0);

/** Out, on, and for half of them back to where it began. */
function drag(draw: Draw, from: number, move: (sec: number) => void): void {
  // With `sec` 12 and `from` 8, an odd `n` moves to 12, 6 and 8, an even one to 12 and 6. The odd
  // case ends where it started, so the gesture as a whole changes nothing.
  for (const sec of [draw.sec, draw.sec / 2, ...(draw.n % 2 ? [from] : [])]) move(sec);
}

/**
 * Part of the compared state in the tests that offer `onOverlays`; Multi-cam offers none and
 * leaves it out.
 */
const overlays = () => {
  const { caption, title, watermark } = editor();
  return [caption, title, watermark];
};
const onOverlays = {
  dragCaption(draw: Draw) {
    const [gesture, { cx, cy }] = [beginOverlayGesture('caption'), editor().caption.position];
    // The drag helper counts in seconds, so the height is scaled by `END` and back: a `cy` of 0.9
    // starts at 18, and second 5 puts the caption at 0.25.
    drag(draw, cy * END, (sec) => gesture.move({ cx, cy: sec / END }));
    gesture.end();
  },
  removeTitle: () => removeOverlay('title'),
  restoreTitle: () => restoreOverlay('title'),
};

/** What Edit and Folder have in common. */
function clipChanges(
  mode: 'edit' | 'bulk',
  list: () => readonly (EditableClip & { name: string; durationSec: number })[],
) {
  const store = () => (mode === 'edit' ? editor() : bulk());
  // Picks the clip when the change runs, not when it is defined, so it gets the current edits.
  // With no clips left the draw does nothing.
  const on = (change: (clip: ReturnType<typeof list>[number], draw: Draw) => unknown) => (draw: Draw) => {
    const clip = pick(list(), draw);
    return clip && change(clip, draw);
  };
  const target = mode === 'edit' ? editPieceTarget : bulkPieceTarget;
  const put = (id: string, next: ReturnType<typeof clipPieces>) => commitPieces(target(id), next, 'trim');
  return {
    ...onOverlays,
    words: on(({ id, wordEdits }, draw) => store().setWordEdits(id, struck(wordEdits, draw))),
    split: on(({ id }, { sec }) => splitAt(target(id), sec)),
    trim: on((clip, draw) => {
      const pieces = clipPieces(clip);
      // Only the end is trimmed, to the drawn second; limits are left to `trimPiece`.
      put(clip.id, trimPiece(pieces, target(clip.id).source, pick(pieces, draw)!.id, { end: draw.sec }));
    }),
    move: on((clip, draw) => {
      const pieces = clipPieces(clip);
      // The drawn piece goes to the front. When it is the first one already, the draw asks for the
      // place it has.
      put(clip.id, movePiece(pieces, pick(pieces, draw)!.id, 0));
    }),
    removePiece: on((clip, draw) => removePieceNamed(target(clip.id), pick(clipPieces(clip), draw)!.id)),
    reset: on(({ id }) => resetPieces(target(id))),
    remove: on(({ id }) => {
      // Both operations come from the store of the mode under test, so the removed clip can be put
      // back into the list it left.
      const { removeClip, restoreClip } = store();
      removeVideo(mode, id, { removeClip, restoreClip: restoreClip as never, clips: list });
    }),
  };
}

// Undo domains are registered once for the file. Street is installed inside its own test, because
// it also has to be taken down.
beforeAll(async () => {
  vi.useFakeTimers();
  createClipsHost();
  installEditorUndo();
  installBulkMode();
  installClipsMode();
  installMulticamMode();
  installOverlayUndo();
});
// Every test gets a new host, so nothing an earlier test did to the fake one carries over.
beforeEach(() => {
  vi.useFakeTimers();
  createClipsHost();
});
afterAll(() => void vi.useRealTimers());

/**
 * Brings the editor back to its initial state in the given mode. `mode` is spread last, or the
 * initial one would win. The overlay history is replaced too, since steps from an earlier walk
 * would refer to overlays that have just been reset.
 */
function enter(mode: 'edit' | 'bulk' | 'clips' | 'multicam' | 'street'): void {
  editor().clearQueue();
  useEditor.setState({ ...useEditor.getInitialState(), mode });
  replaceOverlayHistory();
}

test('Edit takes back exactly what was changed last', () => {
  // Counts on across walks, so a zoom id is not handed out twice.
  let ids = 0;
  const onZooms = {
    editZooms(draw: Draw) {
      const clip = pick(editor().queue, draw);
      if (!clip) return;
      const { zooms = [] } = clip;
      const some = pick(zooms, draw)?.id ?? '';
      // All three results are worked out and `n % 3` takes one: 3 adds, 4 moves, 5 removes. An add
      // that finds no place falls back to the unchanged list.
      const next = [
        zooming.addZoomAt(zooms, draw.sec, { start: 0, end: END }, () => `z${++ids}`) ?? zooms,
        zooming.moveZoom(zooms, some, draw.sec, { start: 0, end: END }),
        zooming.removeZoom(zooms, some),
      ];
      editor().editZooms(clip.id, next[draw.n % 3]!, 'zoom move');
    },
  };
  walkAndUndo({
    mode: 'edit',
    begin() {
      enter('edit');
      for (const name of ['a', 'b', 'c']) editor().addClip({ path: `/${name}`, name, durationSec: END });
      return { ...clipChanges('edit', () => editor().queue), ...onZooms };
    },
    state: () => [editor().queue, overlays()],
  });
});

test('Folder does', () => {
  walkAndUndo({
    mode: 'bulk',
    begin() {
      enter('bulk');
      // `enter` resets the editor only; the folder has its own store and needs its own reset
      // before the three clips go in.
      bulk().reset();
      bulk().addClips(
        ['a', 'b', 'c'].map((name) => ({ path: `/${name}`, name, durationSec: END })),
        '/out',
      );
      return clipChanges('bulk', () => bulk().clips);
    },
    state: () => [bulk().clips, overlays()],
  });
});

test('Clips does, with its framings and the vocabulary', () => {
  const ids = ['a', 'b'];
  // Asks the current state at each call, as the key is derived from the state together with the
  // id.
  const keyOf = (id: string) => framingKeyOf(clips(), id);
  const on = (change: (id: string, draw: Draw) => unknown) => (draw: Draw) => change(pick(ids, draw)!, draw);
  let zoomIds = 0;
  // In any order: the newest stands last, also when it came back by an undo.
  const taught = () => Object.fromEntries(useVocabulary.getState().terms.map(({ from, to }) => [from, to]));
  walkAndUndo({
    mode: 'clips',
    begin() {
      enter('clips');
      clips().reset();
      useVocabulary.setState({ terms: [] });
      // `a` is given 0 to 9 and `b` 10 to 19, which leaves a second between them.
      const highlights = ids.map((id, i) => highlightOf(id, i * 10, i * 10 + 9));
      useClips.setState({ sourcePath: '/talk', hash: 'talk', durationSec: END, words, highlights });
      // Must follow the `setState` above: `keyOf` reads that state, and a framing stored under an
      // earlier key would not be found later.
      for (const id of ids) useLayoutDoc.getState().init(keyOf(id), wholeShotDoc(1920, 1080, END));
      // The terms were emptied directly, so steps left from an earlier walk would no longer fit
      // them.
      vocabularySteps.clear();
      return {
        ...onOverlays,
        approve: on((id) => clips().approve(id)),
        approveAll: () => clips().approveAll(),
        remove: on((id) => clips().remove(id)),
        restore: on((id) => clips().restore(id)),
        title: on((id, { n }) => clips().setHighlightTitle(id, `Title ${n}`)),
        revert: on((id) => clips().revertToAi(id)),
        // `addManual` takes no time of its own, so the playhead is put at the drawn second first.
        add: ({ sec }) => [clips().setPlayhead(sec), clips().addManual()],
        split: on((id, { sec }) => clips().splitHighlightAt(id, sec)),
        // The range runs from half the drawn second to that second: 8 gives 4 to 8, and 0 gives an
        // empty one.
        range: ({ sec }) => clips().setRegion(sec / 2, sec),
        clearRange: () => clips().clearRegion(),
        words: (draw) => clips().setWordEdits(struck(clips().wordEdits, draw)),
        // Every third `n` sends an empty correction; the others send a word such as `said4`.
        correct: (draw) => clips().correctWord(wordAt(draw), draw.n % 3 ? `said${draw.n}` : ''),
        select: on((id) => clips().select(id)),
        edge: on((id, draw) => {
          const clip = clips().highlights.find((one) => one.id === id)!;
          // The mark is taken before the first move and handed back after the last. `clip` was
          // also read beforehand, so an odd draw returns to the old end.
          const mark = clips().beginClipsEdit('clip trim');
          drag(draw, clip.end, (sec) => clips().setBounds(id, clip.start, sec, 'start', null));
          clips().cancelClipsEdit(mark);
        }),
        zoom: on((id, { sec }) => {
          const { zooms = [], start, end } = clips().highlights.find((one) => one.id === id)!;
          const next = zooming.addZoomAt(zooms, sec, { start, end }, () => `z${++zoomIds}`);
          // With no room for a new zoom, the first one is removed instead, so the draw can still
          // change something.
          clips().editHighlightZooms(id, next ?? zooming.removeZoom(zooms, zooms[0]?.id ?? ''), 'new zoom');
        }),
        pin: on((id, { n }) => editLayout(keyOf(id), 'added framing pin', (doc) => pinnedSegment(doc, 0, n))),
        frame: on((id, { n }) =>
          editRegion({ layoutKey: keyOf(id), segmentIndex: 0, regionIndex: 0 }, 'framing', (region) =>
            movedBox(region, 2, n / 10, 0),
          ),
        ),
      };
    },
    // `userEdited` is left out of the comparison, so a difference in that flag alone does not fail
    // the walk.
    state: () => [
      clips().highlights.map(({ userEdited: _, ...highlight }) => highlight),
      [clips().wordEdits, clips().region, taught(), overlays()],
      ids.map((id) => useLayoutDoc.getState().byClip[keyOf(id)]?.doc.segments),
    ],
  });
});

test('Multi-cam does', () => {
  // Four shots of five seconds: camera 0 from 0, 1 from 5, 2 from 10 and 1 again from 15.
  const shots = [0, 1, 2, 1].map((camera, i) => ({ start: i * 5, end: i * 5 + 5, camera, reason: 'auto' }));
  const trimMove = (edge: 'in' | 'out', draw: Draw) => {
    const gesture = startTrimMove(edge);
    // An unset trim counts as the end of the master it belongs to, 0 or 20, which is where an odd
    // draw returns.
    drag(draw, edge === 'in' ? (mixer().trimStart ?? 0) : (mixer().trimEnd ?? END), gesture.moveTo);
    gesture.end();
  };
  walkAndUndo({
    mode: 'multicam',
    begin() {
      enter('multicam');
      mixer().reset();
      useMulticam.setState({
        cameras: ['/a', '/b', '/c'],
        analysis: {
          cameras: ['/a', '/b', '/c'].map((path, i) => ({
            ...{ id: `cam${i}`, path, role: 'closeup' as const },
            ...{ offsetSec: 0, syncConfidence: 1, proxyPath: null },
          })),
          ...{ masterAudioCamera: 'cam0', masterSpan: { start: 0, end: END }, shots, words },
          stages: { arbitrate: true },
        } as never,
      });
      return {
        swap: ({ sec, n }) => mixer().swapSegment(sec, n % 3),
        boundary(draw) {
          // Skips the first shot, whose start is the beginning of the master and not a cut. An `n`
          // of 4 takes `shots[2]`, the boundary at 10.
          const at = shots[1 + (draw.n % 3)]!.start;
          const gesture = startCutMove(at);
          drag(draw, at, gesture.moveTo);
          gesture.end();
        },
        trimStart: (draw) => trimMove('in', draw),
        trimEnd: (draw) => trimMove('out', draw),
        keyIn: () => mixer().keyTrim('in'),
        keyOut: () => mixer().keyTrim('out'),
        clearTrim: () => mixer().clearTrim(),
        reset: () => mixer().resetMix(),
        words: (draw) => mixer().setWordEdits(struck(mixer().wordEdits, draw)),
        // A whole live take is one change. Second 8 starts recording at 4, punches at 5 and stops
        // at 7.
        live({ sec, n }) {
          mixer().startRecording(sec / 2);
          mixer().punch(sec / 2 + 1, n % 3);
          mixer().stopRecording(sec / 2 + 3);
        },
      };
    },
    state: () => {
      const { overrides, trimStart, trimEnd, wordEdits } = mixer();
      return [overrides, trimStart, trimEnd, wordEdits];
    },
  });
});

test('Street does, with its framings', async () => {
  clips().reset();
  createStreetHost();
  enter('street');
  const uninstall = installStreetStore();
  // Dropping starts work that runs on timers. The async advance also lets promises settle between
  // them, so the state captured next includes what that work produced.
  await street().dropSources(['a', 'b'].map((name) => interview(name)));
  await vi.advanceTimersByTimeAsync(1000);
  // Captured once, because the drop is asynchronous while `begin` returns its changes directly.
  const [dropped, framed] = [streetFields.getState(), useLayoutDoc.getState().byClip];
  const ids = dropped.sources.map(({ id }) => id);
  // For operations that act at the playhead and take no time: it is moved to the drawn second
  // first.
  const at =
    (act: (draw: Draw) => unknown) =>
    (draw: Draw): void => {
      street().setPlayhead(draw.sec);
      act(draw);
    };
  const person = (draw: Draw) => pick(street().people, draw)?.id ?? null;
  // The same `n` picks the interview and then the turn: with two interviews, 3 takes the second
  // one and, if it has five turns, the fourth of them.
  const turn = (draw: Draw) => {
    const source = street().sources.find(({ id }) => id === pick(ids, draw))!;
    return { id: source.id, turnId: pick(turnsOf(source), draw)?.id ?? '' };
  };
  walkAndUndo({
    mode: 'street',
    begin() {
      useLayoutDoc.setState({ byClip: framed });
      // Puts the captured objects themselves back. This relies on edits replacing sources and
      // lists; one changed in place would stay changed in the next walk.
      setStreet(dropped);
      return {
        ...onOverlays,
        split: ({ sec }) => street().splitAt(sec),
        trimStart: at(() => street().trimHere('start')),
        trimEnd: at(() => street().trimHere('end')),
        move: (draw) => street().moveSegmentTo(pick(street().timeline, draw)!.id, 0),
        remove: (draw) => street().dropSegment(pick(street().timeline, draw)!.id),
        silences: () => street().cutAllSilences(),
        addPerson: ({ n }) => street().addPerson(`P${n}`),
        rename: (draw) => street().renamePerson(person(draw) ?? '', `Q${draw.n}`),
        // The target is the first person, so a draw that picks the first asks to merge somebody
        // with themselves.
        merge: (draw) => street().mergePeople(person(draw) ?? '', street().people[0]?.id ?? ''),
        startTurn: at((draw) => street().startTurnHere(person(draw))),
        endTurn: at(() => street().endTurnHere()),
        splitTurn: at(() => street().splitTurnHere()),
        assign: (draw) => street().assignTurn(turn(draw).id, turn(draw).turnId, person(draw)),
        moveTurn: (draw) => street().moveTurnBoundary(turn(draw).id, turn(draw).turnId, draw.sec),
        whoTalks: ({ n }) => street().setWhoTalks(n % 2 ? 'auto' : 'manual'),
        frameAll: () => street().frameAllTurns(),
        punchOut: at(() => street().punchOutFrom()),
      };
    },
    state: () => {
      const { sources, timeline, people, whoTalks } = street();
      return [
        sources.map(({ speakers, edits }) => [speakers, edits]),
        [timeline, people, whoTalks, overlays()],
        ids.map((id) => useLayoutDoc.getState().byClip[streetLayoutKey(id)]?.doc.segments),
      ];
    },
  });
  // Takes the Street installation down again, since it was made for this test alone.
  uninstall();
});
