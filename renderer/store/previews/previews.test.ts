/*
 * Drives the caption and framing stores against a host that answers by hand. Both kinds of request
 * land in one `asked` list and stay pending, so a test can start a request, change the account,
 * the clip or the people cap, and only then settle it and look at the clip's entry. The stores
 * must call the host before `generate` first yields, because many tests read `asked` right after
 * calling it, without awaiting.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { SIGNED_OUT, writeProfileNow } from '../account/useAuth.ts';
import { dismissToast, getToast } from '../shell/toast.ts';
import { usePreview } from './usePreview.ts';
import { useReframe } from './useReframe.ts';

/** Each request of the host waits until the test answers it. */
interface Asked {
  /**
   * In call order. For a framing, the sixth holds the run id and, for a guess, the background
   * flag.
   */
  args: unknown[];
  answer: (value: unknown) => void;
  fail: (error: unknown) => void;
}
let asked: Asked[] = [];
/**
 * A promise runs its executor at once, so the request is in the list by the time the call returns.
 */
const host = (...args: unknown[]) => new Promise((answer, fail) => asked.push({ args, answer, fail }));
const cancelled = vi.fn(async (_runId: string) => {});
const mediaUrl = vi.fn(async (path: string) => path);
// Imports run before this line, so the stores have to look up the bridge when they call it, not
// while they load.
vi.stubGlobal('window', {
  lumvex: { previewCaptions: host, previewReframe: host, cancelRender: cancelled, mediaUrl },
});

/**
 * Starts from the signed-out profile, so nothing that an earlier test marked on the account, such
 * as an unverified email, carries over.
 */
const signIn = (id: string, canUseAi = true) =>
  writeProfileNow({ ...SIGNED_OUT, user: { id, email: `${id}@x`, name: id }, canUseAi });

// The record of cancelled runs isn't cleared here; tests that count cancels clear it themselves.
beforeEach(() => {
  asked = [];
  signIn('ada');
  dismissToast();
  usePreview.setState({ byClip: {} });
  useReframe.setState({ byClip: {} });
});

/**
 * The provider doesn't reach the entry, as the full comparison with the ready one shows.
 */
const heard = frozen({ words: [{ word: 'Hi', start: 0, end: 1 }], title: 'Hi', provider: 'whisper' });

describe('a caption preview', () => {
  const captions = () => usePreview.getState();
  const entry = () => captions().byClip.a;
  const generate = () => captions().generate('a', '/a.mp4', 30, 'English', { start: 1, end: 9 });

  it('is asked for once, and again only after it failed', async () => {
    const first = generate();
    // Returns without asking, since the first request is still pending; awaiting it would
    // otherwise hang.
    await generate();
    expect(asked.map(({ args }) => args)).toEqual([
      ['/a.mp4', 30, 'English', { start: 1, end: 9 }, { fillers: true }],
    ]);
    asked[0]!.fail(new Error('gone'));
    await first;
    expect(entry()).toEqual({ status: 'error', words: [], title: '' });
    const second = generate();
    asked[1]!.answer(heard);
    await second;
    expect(entry()).toEqual({ status: 'ready', words: heard.words, title: 'Hi', fillerWords: true });
    // A ready entry is not asked for again: the two requests are the failed one and its repeat.
    await generate();
    expect(asked).toHaveLength(2);
  });

  it('tells a video that is gone from a service that can’t be reached', async () => {
    // An empty answer alone doesn't say why it failed. The failed lookup of the file turns it into
    // `video_gone`.
    mediaUrl.mockRejectedValueOnce(new Error('media file not found: /a.mp4'));
    const running = generate();
    asked[0]!.answer(null);
    await running;
    expect(entry()).toMatchObject({ status: 'error', refusal: { code: 'video_gone' } });
  });

  it('lands only on the clip that waits for it', async () => {
    const cleared = generate();
    // The entry goes while the request is pending, and the late answer must not bring it back.
    captions().clear('a');
    asked[0]!.answer(heard);
    await cleared;
    expect(entry()).toBeUndefined();

    const replaced = generate();
    // Restored words take the place of the pending entry, so the answer has nothing left to land
    // on.
    captions().restore('a', { words: [], title: 'saved', verbatim: true });
    asked[1]!.answer(heard);
    await replaced;
    expect(entry()).toMatchObject({ title: 'saved', verbatim: true });
  });

  // Clips of one file share a run named after its path. Clearing a leaves b waiting, and c was
  // restored and waits for nothing, so the run is cancelled only when b goes.
  it('is given up with the last clip that waits for its file', () => {
    for (const id of ['a', 'b']) void captions().generate(id, '/a.mp4', 30, 'English');
    captions().restore('c', { words: [], title: '' });
    cancelled.mockClear();
    captions().clear('a', 'c');
    expect(cancelled).not.toHaveBeenCalled();
    captions().clear('b');
    expect(cancelled.mock.calls).toEqual([['caption-preview-/a.mp4']]);
  });

  it('is never shown to the account signed in since', async () => {
    for (const answer of [heard, { code: 'email_unverified' }]) {
      const running = generate();
      // The account changes between asking and answering. Neither the words nor the refusal meant
      // for the first account may show, just a plain error.
      signIn('bob');
      asked.at(-1)!.answer(answer);
      await running;
      expect(entry()).toEqual({ status: 'error', words: [], title: '' });
      // `toEqual` overlooks a property that is present but undefined; this check doesn't.
      expect(captions().byClip.a).not.toHaveProperty('refusal');
      signIn('ada');
    }
  });

  it('waits for a verified email', async () => {
    const refused = generate();
    asked[0]!.answer({ code: 'email_unverified' });
    await refused;
    // Unlike a plain failure, this refusal blocks a repeat: the count stays at one until the
    // profile is written anew.
    await generate();
    expect(asked).toHaveLength(1);
    expect(entry()).toMatchObject({ status: 'error', refusal: { code: 'email_unverified' } });
    signIn('ada');
    void generate();
    expect(asked).toHaveLength(2);
  });

  it('tells of a used-up budget once for all clips', async () => {
    const refuse = async (id: string) => {
      const running = captions().generate(id, '/a.mp4', 30, 'English');
      asked.at(-1)!.answer({ code: 'preview_budget', resetsAt: null });
      await running;
    };
    await refuse('a');
    expect(getToast()?.text).toMatch(/used up for now/);
    // Takes the first toast away, so that null after the second refusal proves no new one was
    // shown. The same text is held back for 8 seconds, and both refusals fall within that.
    dismissToast();
    await refuse('b');
    expect(getToast()).toBeNull();
  });

  it('is paid for once', () => {
    const { markPaid, restore } = captions();
    void generate();
    // Does nothing while the preview is still loading.
    markPaid('a', { start: 0, end: 9 });
    expect(entry()).not.toHaveProperty('paid');
    restore('a', { words: [], title: '' });
    markPaid('a', { start: 0, end: 9 });
    // The first paid stretch stays: 0 to 9 isn't replaced by 0 to 5.
    markPaid('a', { start: 0, end: 5 });
    expect(entry()).toMatchObject({ paid: { start: 0, end: 9 } });
  });
});

describe('a framing preview', () => {
  const framing = () => useReframe.getState();
  const entry = (key = 'a') => framing().byClip[key];
  // The width serves as a label that tells one answer from another.
  const timeline = (width = 1920) => ({ version: 1, width, height: 1080, segments: [{ start: 0 }] });
  const ask = (key: string, maxPeople: number | null = null, background = false) =>
    framing().generate(key, `/${key}.mp4`, [], undefined, maxPeople, null, { background });

  it('follows the newest people cap', async () => {
    // Three calls make two requests: the second has the cap of the first and joins it, the third
    // has a new one. The older answer, width 1, lands first and must be passed over for width 2.
    const runs = [ask('a', 2), ask('a', 2), ask('a', 3)];
    expect(asked.map(({ args }) => args)).toEqual([
      ['/a.mp4', [], null, 2, null, { run: expect.any(String) }],
      ['/a.mp4', [], null, 3, null, { run: expect.any(String) }],
    ]);
    asked[0]!.answer(timeline(1));
    asked[1]!.answer(timeline(2));
    await Promise.all(runs);
    expect(entry()).toMatchObject({ status: 'ready', maxPeople: 3, timeline: { width: 2 } });
  });

  it('takes the place of a guess, whose failure then says nothing', async () => {
    const guess = ask('a', null, true);
    const real = ask('a');
    expect(asked[0]!.args[5]).toEqual({ run: expect.any(String), background: true });
    asked[1]!.answer(timeline());
    await real;
    // The guess fails after the real framing is ready, and must not turn the entry into an error.
    asked[0]!.answer(null);
    await guess;
    expect(entry()?.status).toBe('ready');
    await ask('a', null, true);
    expect(asked).toHaveLength(2);
  });

  it('is given up with its clip, and when another people cap is asked for', async () => {
    const runOf = (index: number) => `reframe-preview-${(asked[index]!.args[5] as { run: string }).run}`;
    cancelled.mockClear();
    void ask('a', null, true);
    void ask('a');
    // A new cap leaves the earlier framing without use, so one cancel is expected by now, under
    // the first request's run id.
    void ask('a', 2);
    expect(cancelled.mock.calls).toEqual([[runOf(0)]]);
    // Cancels the run with the newest cap. Clip b has no run and adds no cancel.
    framing().clear('a', 'b');
    expect(cancelled.mock.calls).toEqual([[runOf(0)], [runOf(2)]]);
    const framed = ask('a');
    asked.at(-1)!.answer(timeline());
    await framed;
    // A finished framing has no run left to stop, so the count stays at two.
    framing().clear('a');
    expect(cancelled).toHaveBeenCalledTimes(2);
  });

  it('that was dropped is asked for again only while the user looks at it', async () => {
    const left = ask('a');
    const shown = ask('b');
    // Loops over a copy, so requests that the drops set off can't be answered in the same pass.
    for (const { answer } of [...asked]) answer({ dropped: true });
    await left;
    expect(entry('a')).toBeUndefined();
    // Clip b was asked for last and counts as the one being looked at: it's requested again, while
    // a just loses its entry.
    expect(asked.map(({ args }) => args[0])).toEqual(['/a.mp4', '/b.mp4', '/b.mp4']);
    // A timeline without segments counts as a failure, not as a framing.
    asked[2]!.answer({ ...timeline(), segments: [] });
    await shown;
    expect(entry('b')).toMatchObject({ status: 'error', timeline: null });
  });
});
