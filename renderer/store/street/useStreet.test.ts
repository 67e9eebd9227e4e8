/*
 * Tests the installed Street stores together against a fake host: cut, people, framing, hearing,
 * late answers and saving. Files are dropped in and actions called as the interface would, and the
 * results are read as short strings such as "a 0-20" for a piece or "5:1" for a shot. The clock is
 * fake, so timed work runs only when a test lets time pass. Host answers can be held back, which
 * lets a test decide what happens before they arrive. Each test gets a new host, while the stores
 * live on between tests and are reset around them.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import {
  createStreetHost,
  FRAMED,
  followedAround,
  HEARD,
  interview,
  SCANNED,
} from '../../../tests/drivers/fakeHosts/streetHost.ts';
import { flushAll } from '../../lib/flush/flushRegistry.ts';
import { punchAmountOf } from '../../lib/framing/punchAmount.ts';
import { assembledWords } from '../../lib/street/cut/cutWords.ts';
import { undoIn, undoLabel } from '../../lib/undo/undoRouter.ts';
import { useAuth } from '../account/useAuth.ts';
import { useEditor } from '../editor/useEditor.ts';
import { useLayoutDoc } from '../framing/useLayoutDoc.ts';
import { useReframe } from '../previews/useReframe.ts';
import { getToast } from '../shell/toast.ts';
import { currentStreetProject } from './currentStreetProject.ts';
import { framingOf } from './framing/derivedFramings.ts';
import { installStreetStore } from './installStreetStore.ts';
import { streetProject } from './streetProject.ts';
import { useFaceScan } from './useFaceScan.ts';
import { followOf, useFollow } from './useFollow.ts';
import { useStreet } from './useStreet.ts';
import { useStreetInterview } from './useStreetInterview.ts';

const street = useStreet.getState;
/**
 * Even 0 milliseconds matter: the call gives answers that are already settled the chance to run
 * through their awaiting code.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const first = () => street().sources[0]!;
const click = (t: number) => ({ t, x: 0.5, y: 0.4, w: 0.1, h: 0.15 });
/**
 * Reads the interview's name from the last character of its id, so the names in these tests must
 * differ there.
 */
const cut = () => street().timeline.map(({ sourceId, start, end }) => `${sourceId.at(-1)} ${start}-${end}`);
/**
 * Describes the first interview alone, each shot by its start and the track of its first region:
 * "12.3:1" begins at 12.3 and shows track 1.
 */
const framing = () =>
  framingOf(first().id)!
    .doc.segments.map(({ start, regions }) => `${start}:${regions[0]!.track}`)
    .join(' ');

async function drop(...names: string[]): Promise<void> {
  await street().dropSources(names.map((name) => interview(name)));
  await pass();
}

function at<T>(masterSec: number, act: () => T): T {
  street().setPlayhead(masterSec);
  return act();
}

/** The next answer of a bridge member, held back until the returned function is called. */
function held<T>(member: { mockReturnValueOnce(value: Promise<T>): unknown }, answer: T): () => void {
  let give = () => {};
  // Holds back one answer only; calls after that get the host's usual one. The promise runs its
  // function at once, so give is already the real one when it is returned.
  member.mockReturnValueOnce(
    new Promise((resolve) => {
      give = () => resolve(answer);
    }),
  );
  return give;
}

let host = createStreetHost();
let uninstall = () => {};
beforeEach(() => {
  // The clock is replaced before the store is installed, so that timers started by the
  // installation are fake too.
  vi.useFakeTimers();
  host = createStreetHost();
  useAuth.setState(useAuth.getInitialState());
  useEditor.setState({ ...useEditor.getInitialState(), mode: 'street' });
  uninstall = installStreetStore();
});
afterEach(async () => {
  // The order counts: the reset may leave a save pending, and the second that passes lets it reach
  // this test's host. Only then are the subscriptions removed and the real clock put back.
  street().reset();
  await pass(1000);
  uninstall();
  vi.useRealTimers();
});

describe('the cut', () => {
  it('takes each file once, and opens the wizard for the first drop alone', async () => {
    await drop('a', 'a');
    // This also makes the second drop meaningful, as the wizard must stay closed although that
    // drop brings a new file.
    expect(useStreetInterview.getState().dialogOpen).toBe(true);
    useStreetInterview.setState({ dialogOpen: false });
    await drop('a', 'b');
    expect(useStreetInterview.getState().dialogOpen).toBe(false);
    expect(cut()).toEqual(['a 0-20', 'b 0-20']);
  });

  it('splits the piece that plays, also where two show the same seconds', async () => {
    await drop('a');
    street().splitAt(10);
    // Now both pieces show seconds 10 to 20 of the interview, and the cut lasts 30.
    street().setPieceBounds(street().timeline[0]!.id, { end: 20 });
    // The second piece begins at 20, so 24 lies 4 seconds into it, at second 14 of the interview.
    // The first piece contains that second as well but must stay whole.
    street().splitAt(24);
    for (const refused of [0.4, 30]) street().splitAt(refused);
    expect(cut()).toEqual(['a 0-20', 'a 10-14', 'a 14-20']);
    // Two splits and one change of bounds; the refused splits at 0.4 and 30 left no step.
    expect(street().history.past).toHaveLength(3);
  });

  it('trims at the playhead, and keeps the last piece', async () => {
    await drop('a', 'b');
    // The second piece begins at 20, so 25 is its second 5 and it keeps 5 to 20. The playhead then
    // moves to the start of the piece, where the same picture now is.
    expect(at(25, () => street().trimHere('start'))).toBe(true);
    expect(street().playhead).toBe(20);
    // The first piece goes, and the second is refused because it is the last one left.
    for (const { id } of street().timeline) street().dropSegment(id);
    expect(cut()).toEqual(['b 5-20']);
    expect(street().error).toBe('That is the last piece — replace the interviews to start over.');
  });

  it('has the words that play whole, corrected and at their new times', async () => {
    await drop('a');
    // The first word begins at 0, before the piece does, and is therefore left out as not whole.
    street().setPieceBounds(street().timeline[0]!.id, { start: 0.5, end: 4 });
    street().setWordEdits(first().id, { ...EMPTY_EDITS, cut: ['2000|w2'] });
    // The word at second 1 of the interview plays at 0.5 in this cut.
    street().correctWordAt(0.5, ' one ');
    const words = assembledWords(street().pieces(), street().sources);
    expect(words.map(({ text }) => text)).toEqual(['one', 'w3']);
    // Without the removed word this one would begin at 3 - 0.5 = 2.5; the cut draws it forward.
    expect(words[1]!.start).toBeLessThan(1.7);
  });

  it('keeps an interview added since on undo, and brings none back that was removed', async () => {
    await drop('a', 'b');
    street().splitAt(5);
    street().removeSource(street().sources[1]!.id);
    await drop('c');
    // Takes back the split, the last recorded step. Removing and adding interviews are no steps,
    // so they stay as they are.
    undoIn('street');
    expect(cut()).toEqual(['a 0-20', 'c 0-20']);
  });
});

describe('people and framing', () => {
  it('names a clicked face as it was shown, and frames its turn until that ends', async () => {
    await drop('a');
    // Times in the interview are rounded to tenths, so the turn begins at 12.3 although the
    // playhead is at 12.34.
    expect(at(12.34, () => street().pickFaceHere(first().id, 1))).toBe(true);
    expect(undoLabel('street')).toBe('face pick in the interviews');
    at(15, street().endTurnHere);
    expect(street().people).toMatchObject([{ name: 'Person 2', color: 1 }]);
    expect(framing()).toBe('0:-2 12.3:1 15:-2');
    // From 0 the next boundary is the start of the marked turn.
    expect([at(0, () => street().jumpBoundary(1)), street().playhead]).toEqual([true, 12.3]);
    // Without a given person no face is missing here. Somebody just added has none yet, so the
    // answer is true.
    expect([street().faceMissingHere(), street().faceMissingHere(street().addPerson())]).toEqual([
      false,
      true,
    ]);
  });

  it('frames a marked person where a scan that ends later saw them', async () => {
    // Moves the face to the middle of the picture for just the seconds that are marked below, so
    // the two sources of its place can be told apart.
    const samples = SCANNED.tracks[0]!.samples.map((at) => (at.t >= 6 && at.t < 9 ? { ...at, x: 0.5 } : at));
    const scan = { ...SCANNED, tracks: [{ ...SCANNED.tracks[0]!, samples }] };
    const endScan = held(host.bridge.scanFaces, scan);
    await drop('a');
    at(6, () => street().pickFaceHere(first().id, 0));
    at(9, street().endTurnHere);
    // The second shot is the marked one. Half its width is added to x because x is the left edge.
    const middle = () => {
      const { x, w } = framingOf(first().id)!.doc.segments[1]!.regions[0]!.keyframes[0]!;
      return x + w! / 2;
    };
    expect(middle()).toBeCloseTo(0.25);
    // The turn was framed before any scan was there; the late answer has to correct it without
    // another action.
    endScan();
    await pass();
    expect(middle()).toBeCloseTo(0.5);
  });

  it('goes closer with each press on who talks, up to the ceiling', async () => {
    await drop('a');
    const personId = street().claimFace(first().id, 0, { name: 'Ann' });
    const press = () => at(2, () => street().switchTo({ personId, track: 0, label: 'Ann' }));
    // The first press makes a turn for the person, and the other 29 go closer.
    expect(Array.from({ length: 30 }, press)).toEqual(['turn', ...Array(29).fill('punch')]);
    const { doc, past } = framingOf(first().id)!;
    expect(punchAmountOf(doc, doc.segments[1]!, doc.segments[1]!.regions[0]!, 2)).toBeCloseTo(2.109, 2);
    press();
    // The very same list, so a press at the ceiling adds no empty step to undo.
    expect(framingOf(first().id)!.past).toBe(past);
  });

  it('gives the voices to the faces in Automatic, and undo keeps whom a later hearing found', async () => {
    await drop('a');
    const ann = street().claimFace(first().id, 1, { name: 'Ann' });
    street().setWhoTalks('auto');
    const asker = street().people[1]!;
    expect(asker.name).toBe('Person 1');
    // Voice 1 goes to the face that was named before, and voice 0 gets a new person.
    expect(first().speakers).toMatchObject({ map: { 0: asker.id, 1: ann }, faces: { 0: asker.id, 1: ann } });
    // Gives undo a step older than the second interview.
    street().splitAt(5);
    await drop('b');
    undoIn('street');
    // Hearing the second interview brought two more people. Undoing the earlier split must not
    // take them, or the voices of that interview would lose their owners.
    expect(street().people).toHaveLength(4);
    expect(Object.keys(street().sources[1]!.speakers.faces)).toEqual(['0', '1']);
  });

  it('follows a further click alone, and all that remain after an undo', async () => {
    await drop('a');
    const track = street().addPersonAt(first().id, click(3), { name: 'Cem' })!;
    at(3, () => street().startTurnHere(street().people[0]!.id));
    await pass();
    street().addPersonAt(first().id, click(9), street().people[0]!.id);
    await pass();
    // The second request starts from click 1 alone and passes on the span of the first as known,
    // so that isn't followed twice.
    expect(host.bridge.followPerson.mock.calls.map(([, { from, known }]) => [from, known])).toEqual([
      [0, []],
      [1, [[3, 4]]],
    ]);
    expect(framingOf(first().id)!.doc.segments[1]!.regions[0]!.face).toHaveLength(4);
    // Takes back the second click, and the path must again be that of the remaining one.
    undoIn('street');
    await pass();
    expect(followOf(first().id, track)).toMatchObject({ status: 'done', spans: [[3, 4]] });
    street().removeAddedPerson(first().id, track);
    expect(framing()).toBe('0:-2');
    // Track numbers aren't given out again after a removal, so nothing left of the removed person
    // can attach to the new one.
    expect(street().addPersonAt(first().id, click(3), { name: '' })).toBe(1001);
  });

  it('asks the engine once for a run through the settings, and spares what was placed by hand', async () => {
    await drop('a', 'b');
    at(2, () => street().punchInOn(1));
    const byHand = framingOf(first().id);
    // Two changes within one wait must lead to one request for each interview concerned.
    for (const peopleCount of [2, 3] as const) useEditor.setState({ peopleCount });
    await pass(300);
    // Two requests come from the drop and one from the settings, for the second interview. The
    // first was framed by hand and isn't asked about again.
    expect(host.bridge.previewReframe).toHaveBeenCalledTimes(3);
    expect(framingOf(first().id)).toBe(byHand);
  });
});

describe('Automatic framing', () => {
  // The cut that the fake engine proposes, changing between the two faces every 5 seconds.
  const LIKE_THE_ENGINE = '0:0 5:1 10:0 15:1';
  const changeRhythm = () => {
    useEditor.getState().setPunchRhythm({ minShotMs: 600 });
    return pass(300);
  };
  // Runs after the outer setup and before any file is dropped, so the interviews are heard and
  // framed in Automatic from the start.
  beforeEach(() => useStreet.setState({ whoTalks: 'auto' }));

  it('keeps marked turns and corrected voices when the rhythm changes', async () => {
    await drop('a');
    const [one, other] = street().people;
    at(12, () => street().startTurnHere(other!.id));
    await changeRhythm();
    // The marked turn takes over at 12 and, like the engine's shot it interrupts, ends where the
    // next begins at 15.
    expect(framing()).toBe('0:0 5:1 10:0 12:1 15:1');
    street().remapSpeaker(first().id, 1, one!.id);
    await changeRhythm();
    // Voice 1 now belongs to the first person, which changes the shots at 5 and 15. The one at 12
    // was marked by hand and keeps its face.
    expect(framing()).toBe('0:0 5:0 10:0 12:1 15:0');
  });

  it('keeps what "Frame everyone who talks" made while framing does not follow the turns, at each zoom level', async () => {
    await drop('a');
    street().setFramingFollowsTurns(false);
    at(12, () => street().startTurnHere(street().people[1]!.id));
    // The turn is recorded, but the framing doesn't move until it is asked to.
    expect(framing()).toBe(LIKE_THE_ENGINE);
    street().frameAllTurns();
    const closest = () =>
      Math.min(...framingOf(first().id)!.doc.segments.map(({ regions }) => regions[0]!.w));
    const before = closest();
    useEditor.getState().setPunchAmount('tight');
    expect(framing()).toBe('0:0 5:1 10:0 12:1 15:1');
    expect(closest()).toBeLessThan(before);
    // The zoom level is no step, so one undo goes straight back behind "Frame everyone who talks".
    undoIn('street');
    expect(framing()).toBe(LIKE_THE_ENGINE);
  });

  it('keeps marked turns once an added person has been followed', async () => {
    const endFollow = held(host.bridge.followPerson, followedAround(9));
    await drop('a');
    street().addPersonAt(first().id, click(9), { name: 'Cem' });
    at(12, () => street().startTurnHere(street().people[1]!.id));
    street().setFramingFollowsTurns(false);
    const rename = (name: string) => street().renamePerson(street().people[0]!.id, name);
    rename('Ann');
    // The end of the run marks the derived framing as outdated. The second rename is the next
    // action after that, and it must not bring back a framing without the marked turn.
    endFollow();
    await pass();
    rename('Anna');
    expect(framing()).toBe('0:0 5:1 10:0 12:1 15:1');
  });

  it('resets what was placed by hand to the zoom level that was chosen since', async () => {
    await drop('a');
    at(12, () => street().startTurnHere(street().people[1]!.id));
    street().punchInOn(0);
    useEditor.getState().setPunchAmount('off');
    street().resetFraming(first().id);
    // A height of 1 is the full picture, so none of the four shots keeps the closer view from
    // before.
    expect(framingOf(first().id)!.doc.segments.map(({ regions }) => regions[0]!.h)).toEqual([1, 1, 1, 1]);
  });

  it('shows everybody, though one was named while the interview was heard', async () => {
    const hear = held(host.bridge.previewCaptions, HEARD);
    await drop('a');
    // Naming one face while the voices are still unknown must not make that person the only one
    // framed.
    street().claimFace(first().id, 100_001, { name: 'Ann' });
    hear();
    await pass();
    expect(framing()).toBe(LIKE_THE_ENGINE);
  });

  // The first shot is split around a reaction from 2 to 4, which borrows the crops of the second
  // shot and so shows the other face while the voice stays the same.
  const [opening, ...rest] = FRAMED.segments;
  const reaction = { ...opening!, start: 2, end: 4, crops: FRAMED.segments[1]!.crops };
  it.each([
    [
      'two voices were heard as one',
      { ...HEARD, words: HEARD.words.map((word) => ({ ...word, speaker: 0 })) },
      { ...FRAMED, speakers: { 0: { track: 0 } } },
      LIKE_THE_ENGINE,
    ],
    [
      'the listener reacts',
      HEARD,
      { ...FRAMED, segments: [{ ...opening!, end: 2 }, reaction, { ...opening!, start: 4 }, ...rest] },
      '0:0 2:1 4:0 5:1 10:0 15:1',
    ],
  ])("begins with the engine's cut where %s", async (_, heard, framed, shown) => {
    host.bridge.previewCaptions.mockResolvedValueOnce(heard);
    host.bridge.previewReframe.mockResolvedValueOnce(framed);
    await drop('a');
    expect(framing()).toBe(shown);
  });
});

describe('hearing', () => {
  it('is repeated once the account may use the AI', async () => {
    host.bridge.previewCaptions.mockResolvedValueOnce({ code: 'email_unverified' });
    await drop('a');
    expect(first().status).toBe('error');
    // Setting the account is enough; the test asks for no hearing itself.
    useAuth.setState({ user: { id: 'u', email: 'a@b.c' } as never, canUseAi: true });
    await pass();
    expect(first()).toMatchObject({ status: 'ready', speakerHint: 5 });
  });

  it('keeps the words when listening again fails', async () => {
    await drop('a');
    street().setWhoTalks('auto');
    host.bridge.previewCaptions.mockRejectedValueOnce(new Error('offline'));
    await street().relisten(first().id);
    // The fifth argument holds the options of the hearing that failed.
    expect(host.bridge.previewCaptions.mock.lastCall![4]).toEqual({
      profile: 'street',
      speakers: { min: 1, max: 3 },
    });
    expect(first()).toMatchObject({ status: 'ready', relistenFailed: true, words: { length: 20 } });
  });
});

// Three ways to let an interview go, each tried with four kinds of late answers. The same file is
// open again when the answer comes, so comparing paths could not tell the old run from the new
// one.
describe.each<[string, () => unknown]>([
  ['removed', () => street().removeSource(first().id)],
  ['reset', () => street().reset()],
  ['replaced by a saved project', () => street().restore('/saved')],
])('an interview that was %s', (_, letGo) => {
  it.each<[string, () => () => void]>([
    ['hearing', () => held(host.bridge.previewCaptions, { ...HEARD, words: HEARD.words.slice(5) })],
    ['framing', () => held(host.bridge.previewReframe, { ...FRAMED, width: 640 })],
    ['scan', () => held(host.bridge.scanFaces, { ...SCANNED, width: 640 })],
    ['follow', () => held(host.bridge.followPerson, followedAround(9))],
  ])('leaves no trace of its late %s, though its file is open again', async (kind, holdBack) => {
    // Leaves a record behind that the third way can restore. The reset comes before the answer is
    // held back, so that this first drop doesn't use it up.
    await drop('saved');
    street().reset();
    const answer = holdBack();
    await drop('a');
    street().setWhoTalks('auto');
    street().addPersonAt(first().id, click(3), { name: 'Cem' });
    await letGo();
    street().addSources([interview('a')]);
    await pass();
    const stores = () =>
      [useStreet, useFaceScan, useFollow, useLayoutDoc, useReframe].map((one) => one.getState());
    // Taken when everything but the held answer has settled, so any difference afterwards comes
    // from that answer.
    const before = stores();
    answer();
    await pass();
    expect(stores()).toEqual(before);
    if (kind === 'scan') expect(host.bridge.cancelFaceScan).toHaveBeenCalledOnce();
    if (kind === 'follow') expect(host.bridge.cancelFollow).toHaveBeenCalledOnce();
  });
});

describe('saving', () => {
  const saves = () =>
    host.bridge.streetSaveProject.mock.calls.map(([{ hash }, options]) =>
      options?.aside ? `${hash} aside` : hash,
    );

  it('brings everything back from the first file alone, wherever that is now', async () => {
    await drop('a', 'b');
    at(2, () => street().pickFaceHere(first().id, 0));
    at(4, () => street().punchInOn(1));
    street().addPersonAt(first().id, click(3), { name: 'Cem' });
    street().moveSegmentTo(street().timeline[1]!.id, 0);
    await flushAll();
    // The timeline is left out here and compared through cut instead.
    const { timeline: _, ...saved } = currentStreetProject()!;
    street().reset();
    // Forgets the calls so far but keeps the host's behaviour and its records, so the empty lists
    // below speak of the reopening alone.
    vi.clearAllMocks();

    // Only the first file is at hand, in another folder. Its record brings the second interview
    // back, and the new file dropped beside it isn't taken.
    await street().dropSources([interview('a', '/moved'), interview('c')]);
    await pass(1000);
    expect(currentStreetProject()).toMatchObject({
      ...saved,
      sources: saved.sources.with(0, { ...saved.sources[0]!, path: '/moved/a' }),
    });
    expect(cut()).toEqual(['b 0-20', 'a 0-20']);
    expect(followOf(first().id, 1000)?.status).toBe('done');
    // Words and faces come from the record, so neither is asked for again.
    expect([host.bridge.previewCaptions.mock.calls, host.bridge.scanFaces.mock.calls]).toEqual([[], []]);
    expect(saves()).toEqual(['a']);

    street().setWhoTalks('auto');
    street().resetFraming(first().id);
    // The engine's proposal is available after reopening as well, though the framing in use when
    // saving was a different one.
    expect(framing()).toBe('0:0 5:1 10:0 15:1');
  });

  it('keeps the last change before a new project', async () => {
    await drop('a');
    street().addPerson('Cem');
    // The change is still waiting to be written here, and the reset must not lose it.
    streetProject.reset();
    await pass(1000);
    expect(host.records.get('a')?.people).toMatchObject([{ name: 'Cem' }]);
  });

  it.each([
    ['as it would be derived', () => {}, false],
    ['with a punch', () => at(4, () => street().punchInOn(1)), true],
  ])('judges a framing of unknown origin: %s', async (_, edit, handEdited) => {
    await drop('a');
    at(2, () => street().pickFaceHere(first().id, 0));
    edit();
    // Without the flag, the store has to tell from the framing itself whether somebody placed it:
    // the derived one counts as untouched, the one with a punch as made by hand.
    const { handEdited: _known, ...record } = currentStreetProject()!;
    host.records.set('a', record);
    await street().restore('/a');
    await pass();
    expect(framingOf(first().id)).toMatchObject({ handEdited });
    expect(framingOf(first().id)!.provisional).toBeUndefined();
  });

  it('writes a burst of changes once, also while playing, and a failed write again at the flush', async () => {
    await drop('a');
    await pass(1000);
    host.bridge.streetSaveProject.mockClear().mockRejectedValueOnce(new Error('disk full'));
    for (const masterSec of [2, 4, 6]) street().splitAt(masterSec);
    // Moving the playhead is no change to save, so it neither starts a write nor keeps pushing
    // back the one that waits.
    for (const masterSec of [1, 2, 3]) await at(masterSec, () => pass(200));
    expect(saves()).toEqual(['a']);
    // The write that failed is made up for by the first flush. The second finds nothing to do,
    // hence two saves in all.
    await flushAll();
    await flushAll();
    expect(saves()).toEqual(['a', 'a']);
    expect(host.records.get('a')!.timeline).toHaveLength(4);
  });

  it('counts as unsaved, and says so, for as long as its record cannot be written', async () => {
    await drop('a');
    await pass(1000);
    host.bridge.streetSaveProject.mockRejectedValueOnce(new Error('ENOSPC'));
    street().splitAt(5);
    await flushAll();
    expect([getToast()?.text, streetProject.isKept?.()]).toEqual([
      'The disk is full, so your latest changes to these interviews aren’t saved. Free some space.',
      false,
    ]);
    // Once the record is written, the message goes too, without any action by the user.
    await flushAll();
    expect([getToast(), streetProject.isKept?.()]).toEqual([null, true]);
    host.bridge.clipsHash.mockResolvedValue('');
    await drop('b');
    await pass(1000);
    expect(streetProject.isKept?.()).toBe(false);
  });

  it('moves a record aside that the open work did not come from', async () => {
    await drop('b');
    street().reset();
    // The record can't be loaded, so the second drop begins new work on a file that already has a
    // record. That record must not simply be overwritten.
    host.bridge.streetLoadProject.mockRejectedValueOnce(new Error('busy'));
    await drop('b');
    street().reset();
    await drop('a', 'b');
    // The record goes by the hash of the first interview, so removing that one moves the work to
    // the record of the second.
    street().removeSource(first().id);
    await flushAll();
    street().splitAt(5);
    await flushAll();
    // The last save is the only plain one: by then the record is the one this work wrote itself.
    expect(saves()).toEqual(['b aside', 'b aside', 'a aside', 'b aside', 'b']);
  });

  it('asks for a hash that failed before each save, and not in between', async () => {
    host.bridge.clipsHash.mockResolvedValue('');
    await drop('a');
    await pass(1000);
    host.bridge.clipsHash.mockClear().mockResolvedValue('a');
    // The hash could be had by now, but with nothing to save nobody asks for it.
    await pass(5000);
    expect([first().hashFailed, host.bridge.clipsHash.mock.calls, saves()]).toEqual([true, [], []]);
    expect(streetProject.notReady?.()).toContain(`Couldn't read “${first().name}”`);
    // A change makes a save due, which asks again, clears the mark and writes the record.
    street().splitAt(5);
    await pass(2000);
    expect([first().hashFailed, saves()]).toEqual([undefined, ['a aside']]);
  });
});
