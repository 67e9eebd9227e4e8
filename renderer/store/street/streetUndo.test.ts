/*
 * Runs random series of Street actions against the real stores with a fake host, and checks undo
 * and redo over whole runs instead of single cases. Each run opens two interviews with their
 * words, scans and framings already seeded, then performs actions from a table whose arguments are
 * picked by number. The first property compares the work before and after each step on the way
 * back and forth; the second changes the zoom level in between. Both share one installed store, so
 * each run has to begin with open.
 */
import fc from 'fast-check';
import { afterAll, expect, test, vi } from 'vitest';
import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import { always } from '../../../tests/drivers/always.ts';
import {
  createStreetHost,
  FRAMED,
  HEARD,
  interview,
  SCANNED,
} from '../../../tests/drivers/fakeHosts/streetHost.ts';
import { streetLayoutKey } from '../../lib/framing/layoutKeys.ts';
import { wordFromPreview } from '../../lib/street/hearing.ts';
import { snapshot } from '../../lib/street/snapshots.ts';
import type { WhoTalks } from '../../lib/street/turns/whoTalks.ts';
import { lastSeq } from '../../lib/undo/history.ts';
import { canRedo, canUndo, redoIn, undoIn } from '../../lib/undo/undoRouter.ts';
import { useEditor } from '../editor/useEditor.ts';
import { useLayoutDoc } from '../framing/useLayoutDoc.ts';
import { useReframe } from '../previews/useReframe.ts';
import { seedOf } from './framing/derivation.ts';
import { framingOf } from './framing/derivedFramings.ts';
import { installStreetStore } from './installStreetStore.ts';
import { patchSource, turnsOf } from './streetState.ts';
import { useFaceScan } from './useFaceScan.ts';
import { useStreet } from './useStreet.ts';

// Nothing here advances the clock, so whatever the stores put on a timer stays pending during the
// runs.
vi.useFakeTimers();
createStreetHost();
useEditor.setState({ mode: 'street' });
afterAll(installStreetStore());
const street = useStreet.getState;

/** Two interviews with all their answers in place, without waiting for any. */
function open(whoTalks: WhoTalks, follows: boolean): void {
  street().reset();
  useEditor.setState({ punchAmount: 'medium' });
  street().addSources([interview('a'), interview('b')]);
  for (const source of street().sources) {
    const key = streetLayoutKey(source.id);
    patchSource(source.id, { words: HEARD.words.map(wordFromPreview), status: 'ready' });
    useFaceScan.getState().seed(source.id, SCANNED);
    // Puts a finished answer of the engine in place, under the same key as the layout document
    // below.
    useReframe.setState(({ byClip }) => ({
      byClip: { ...byClip, [key]: { status: 'ready', timeline: FRAMED, maxPeople: null, punchKey: null } },
    }));
    useLayoutDoc.getState().init(key, seedOf(source)!);
  }
  street().setWhoTalks(whoTalks);
  street().setFramingFollowsTurns(follows);
  // Comes after both settings, so that the framings a run starts from are derived under its own
  // mode.
  street().reseedFraming();
  // The preparation must not count as steps, or the last undo of a run would go on into it and
  // canUndo would never become false.
  useStreet.setState({ history: { past: [], future: [] } });
}

/**
 * What undo has to bring back: the snapshot and, for each interview, its framing and whether that
 * was placed by hand. The playhead is no part of the comparison, as the tests move it themselves.
 */
const work = () => ({
  ...snapshot(street()),
  framings: street().sources.map(({ id }) => [framingOf(id)!.doc, framingOf(id)!.handEdited]),
});

/** What an action is about, picked by number from what there is. */
function picked(a: number, b: number, sec: number) {
  const { sources, people, timeline } = street();
  // Wraps around, so any number fits any list: 7 among five tracks gives index 2. An empty list
  // gives undefined, which is why people and turns are read with a fallback.
  const nth = <T>(items: readonly T[], n: number) => items[n % items.length]!;
  const source = nth(sources, a);
  const [person, other] = [nth(people, a)?.id ?? null, nth(people, b)?.id ?? null];
  const track = nth([0, 1, 1000, 100_000, 100_002], b);
  const turn = nth(turnsOf(source), b)?.id ?? '';
  return { id: source.id, person, other, track, turn, segment: nth(timeline, a), sec, b };
}

const click = (t: number) => ({ t, x: 0.5, y: 0.4, w: 0.1, h: 0.15 });
/**
 * Many of these are refused or change nothing for some arguments. That is wanted, since the first
 * property also checks that such a call leaves the work as it was.
 */
const ACTIONS: Record<string, (about: ReturnType<typeof picked>) => unknown> = {
  split: () => street().splitAt(street().playhead),
  trim: ({ b }) => street().trimHere(b % 2 ? 'start' : 'end'),
  move: ({ segment, b }) => street().moveSegmentTo(segment.id, b % 3),
  // Skipped when the piece is the last one of its interview, so this action leaves every interview
  // in the cut.
  drop: ({ segment }) =>
    street().timeline.some((one) => one !== segment && one.sourceId === segment.sourceId) &&
    street().dropSegment(segment.id),
  hideWord: ({ id, b }) => street().setWordEdits(id, { ...EMPTY_EDITS, hidden: [`${b}000|w${b}`] }),
  silences: () => street().cutAllSilences(0.05),
  addPerson: () => street().addPerson(),
  rename: ({ person, b }) => person && street().renamePerson(person, `Name ${b}`),
  merge: ({ person, other }) => person && other && street().mergePeople(person, other),
  // The voice is 0 or 1 by parity, and each fifth number takes the person away: 10 clears voice 0,
  // 11 gives voice 1 to the other person.
  remap: ({ id, b, other }) => street().remapSpeaker(id, b % 2, b % 5 ? other : null),
  bind: ({ id, track, person }) => street().bindFace(id, track, person),
  claim: ({ id, track }) => street().claimFace(id, track, { name: '' }),
  pick: ({ id, track }) => street().pickFaceHere(id, track),
  switchTo: ({ person, track }) => street().switchTo({ personId: person, track, label: '' }),
  switchToUnnamed: ({ track }) => street().switchTo({ personId: null, track, label: 'New' }),
  addAt: ({ id, sec, person }) => street().addPersonAt(id, click(sec), person ?? { name: '' }),
  removeAdded: ({ id }) => street().removeAddedPerson(id, 1000),
  whoTalks: ({ b }) => street().setWhoTalks(b % 2 ? 'auto' : 'manual'),
  start: ({ person }) => street().startTurnHere(person),
  end: () => street().endTurnHere(),
  splitTurn: () => street().splitTurnHere(),
  assign: ({ id, turn, person }) => street().assignTurn(id, turn, person),
  moveEdge: ({ id, turn, sec }) => street().moveTurnBoundary(id, turn, sec),
  frameAll: () => street().frameAllTurns(),
  punchIn: ({ track }) => street().punchInOn(track),
  punchOut: () => street().punchOutFrom(),
  resetFraming: ({ id }) => street().resetFraming(id),
};

/** A step that changed only a framing is in undo's view while its interview is under the playhead. */
function lookAt(sourceId: string | undefined): void {
  const piece = street()
    .pieces()
    .find((one) => one.sourceId === sourceId);
  // An interview without a piece in the cut sends the playhead to 0.
  street().setPlayhead(piece?.at ?? 0);
}

/**
 * The last number counts tenths: 399 puts the playhead at 39.9, near the end of two interviews of
 * 20 seconds, and becomes 19.95 as a time within one interview. Shrinking then works on plain
 * whole numbers.
 */
const anyAction = fc.tuple(fc.constantFrom(...Object.keys(ACTIONS)), fc.nat(19), fc.nat(19), fc.nat(399));

/**
 * Spread into both properties, so each runs through both modes, with and without framing that
 * follows the turns.
 */
const anyRun = [fc.constantFrom<WhoTalks>('manual', 'auto'), fc.boolean()] as const;

test('every action is one step: undo passes through each earlier state, and redo through each later one', () => {
  always(
    fc.property(
      ...anyRun,
      fc.array(anyAction, { maxLength: 30, size: 'max' }),
      (whoTalks, follows, actions) => {
        open(whoTalks, follows);
        const steps: { before: unknown; after: unknown; framedOnly: string | undefined }[] = [];
        for (const [name, a, b, tenths] of actions) {
          street().setPlayhead(tenths / 10);
          // The playhead is set before the state is taken, since most actions work at the
          // playhead. The mark is the last sequence number given out so far; a higher one
          // afterwards means that a step was recorded.
          const [before, mark, { history }] = [work(), lastSeq(), street()];
          ACTIONS[name]!(picked(a, b, tenths / 20));
          const framed = street().sources.find(({ id }) => (framingOf(id)!.past.at(-1)?.seq ?? 0) > mark);
          // An unchanged top of the Street history while a framing got a newer step means that the
          // step lies in that framing alone. Its interview is kept, so that lookAt can bring it
          // under the playhead first.
          const framedOnly = street().history.past.at(-1) === history.past.at(-1) ? framed?.id : undefined;
          // An action that recorded nothing must have changed nothing, or undo could never reach
          // that change.
          if (lastSeq() > mark) steps.push({ before, after: work(), framedOnly });
          else expect(work()).toEqual(before);
        }
        for (const { before, framedOnly } of steps.toReversed()) {
          lookAt(framedOnly);
          undoIn('street');
          expect(work()).toEqual(before);
        }
        // Fails if some action left more than one step, because the loop above undoes exactly once
        // for each.
        expect(canUndo('street')).toBe(false);
        for (const { after, framedOnly } of steps) {
          lookAt(framedOnly);
          redoIn('street');
          expect(work()).toEqual(after);
        }
        expect(canRedo('street')).toBe(false);
      },
    ),
    150,
  );
});

/** Of the shots that nobody placed by hand. */
const widths = () =>
  street()
    .sources.map(({ id }) => framingOf(id)!)
    .flatMap(({ doc, handEdited }) => (handEdited ? [] : doc.segments))
    .flatMap(({ regions }) => regions.map(({ w }) => w));

// The zoom level is a setting and no step. Framings that undo or redo brings back must therefore
// be derived for the level of now, not the one they were made with.
test('undo and redo keep the zoom level that was chosen since', () => {
  open('auto', true);
  // Serves as the mark of an outdated framing: after the switch to tight, no shot outside the
  // framings placed by hand may have this width.
  const mediumWidth = widths()[0]!;
  always(
    fc.property(
      ...anyRun,
      fc.array(anyAction, { maxLength: 12, size: 'max' }),
      fc.nat(5),
      (whoTalks, follows, actions, undone) => {
        open(whoTalks, follows);
        for (const [name, a, b, tenths] of actions) {
          street().setPlayhead(tenths / 10);
          ACTIONS[name]!(picked(a, b, tenths / 20));
        }
        // Up to five steps are taken back before the level changes, so that redo, too, has steps
        // from the time of the old level.
        for (let count = 0; count < undone; count++) undoIn('street');
        useEditor.setState({ punchAmount: 'tight' });
        while (undoIn('street')) expect(widths()).not.toContain(mediumWidth);
        while (redoIn('street')) expect(widths()).not.toContain(mediumWidth);
      },
    ),
  );
});
