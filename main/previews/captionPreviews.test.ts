/*
 * Drives the caption previews from the page's call to the stored answer, with real files in a
 * temporary folder but with ffmpeg, the account and the service faked. The fakes read credential,
 * plan, service and time anew at each call, so a test can change one while a preview is under way.
 * `cuts`, `lookUps` and `uploads` record what was done, and beforeEach resets it all. Each start()
 * builds new objects over the same folder, so whatever a second one still knows must come from the
 * disk.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createAccountScope } from '../backend/accountScope.ts';
import { OWNER_FILE } from '../engine/workFolders.ts';
import { createCaptionPreviews, type Waiting } from './captionPreviews.ts';
import { createRefusalMemory, noteAccountMe } from './refusals.ts';

let folder: string;
/** The signed-in user's id is the credential. */
let credential: string;
let plan: string;
/**
 * Gets the signal of the request, which lets a test see whether the request is stopped.
 */
let service: (signal: AbortSignal) => Promise<Response>;
/**
 * The clock of the disk cache and of the shared plan lookups; the refusal memory isn't given it.
 */
let time: number;
const uploads: FormData[] = [];
const cuts = vi.fn();
const lookUps = vi.fn();
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'tessary-previews-'));
  writeFileSync(join(folder, 'talk.mp4'), 'talk');
  credential = 'ada';
  plan = 'free';
  time = Date.now();
  service = async () => heard('Hello');
  uploads.length = 0;
  // A reset also drops the implementations that some tests set, such as one that changes the
  // credential, which would otherwise act in the next test.
  cuts.mockReset();
  lookUps.mockReset();
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

/**
 * The provider's name isn't a known one, so the answers are expected without it, yet with their
 * words.
 */
const heard = (title: string) =>
  Response.json({ words: [{ word: title, start: 1, end: 2, speaker: 0 }], title, provider: 'our own' });
/**
 * The budget returns an hour from now, so the refusal can't run out by itself during a test.
 */
const refused = () =>
  Response.json(
    { code: 'preview_budget', resetsAt: new Date(Date.now() + 3_600_000).toISOString(), scope: 'day' },
    { status: 429 },
  );

/** The host's previews as a new run starts them; ffmpeg and the service are the test's. */
function start() {
  const refusals = createRefusalMemory();
  // The default is evaluated at each call and so follows the credential of that moment, whereas
  // the account lookup passes the id it is asking about.
  const readMe = async (id = credential) => {
    // Called before the answer is built, so a test can throw here or change the account in the
    // middle of a lookup.
    lookUps();
    return { user: { id }, plan };
  };
  const backend = {
    readMe,
    sessionCredential: async () => credential,
    ask: async (_path: string, init?: RequestInit) => {
      uploads.push(init?.body as FormData);
      return service(init?.signal as AbortSignal);
    },
  };
  const accounts = createAccountScope({
    credential: backend.sessionCredential,
    userIdOf: async (id) => noteAccountMe(refusals, await readMe(id), true),
    owners: { get: () => null, set() {} },
  });
  let runs = 0;
  const previews = createCaptionPreviews({
    userData: folder,
    temporaryFolder: folder,
    now: () => time,
    tools: {
      run: async (_tool, args) => {
        cuts(args);
        // The last of ffmpeg's arguments is the output file, which is read back afterwards as the
        // sound to upload.
        writeFileSync(args.at(-1)!, 'sound');
        return { output: '', errors: '' };
      },
    },
    backend,
    accounts,
    refusals,
    nextNumber: () => ++runs,
  });
  return (
    trim?: { start: number; end: number },
    waiting: Partial<Waiting> = {},
    options: Record<string, unknown> = {},
  ) =>
    previews.preview(join(folder, 'talk.mp4'), 60, 'English', trim, options, {
      signal: new AbortController().signal,
      onProgress: () => {},
      ...waiting,
    });
}

it('hears a window once, however often and however many ask, also in the next run', async () => {
  const preview = start();
  const trim = { start: 30, end: 45 };
  const answers = await Promise.all(Array.from({ length: 10 }, () => preview(trim)));
  // The service counts from the start of the sound it got: 1 to 2 seconds in a window that begins
  // at 30 become 31 to 32.
  const words = [{ word: 'Hello', start: 31, end: 32, speaker: 0 }];
  expect(new Set(answers.map((answer) => JSON.stringify(answer)))).toEqual(
    new Set([JSON.stringify({ words, title: 'Hello' })]),
  );
  expect(await preview(trim)).toEqual(answers[0]);
  // A new start has no memory of the earlier calls, so this answer can come only from the disk;
  // the single cut and upload below confirm it.
  expect(await start()(trim)).toEqual(answers[0]);
  expect([cuts.mock.calls.length, uploads.length]).toEqual([1, 1]);
  const file = uploads[0]!.get('file') as File;
  expect([file.name, file.type, await file.text(), uploads[0]!.get('durationSec')]).toEqual([
    'audio.m4a',
    'audio/mp4',
    'sound',
    '15',
  ]);
  expect(readdirSync(folder).sort()).toEqual(['preview-cache', 'talk.mp4']);
});

it('marks the sound as this host’s, so that the next start removes it if the host is killed', async () => {
  let owner = '';
  // The work folder is gone once the preview has answered, so its owner file has to be read while
  // the service is being asked.
  service = async () => {
    const work = readdirSync(folder).find((name) => name.startsWith('lumvex-'))!;
    owner = readFileSync(join(folder, work, OWNER_FILE), 'utf8');
    return heard('Hello');
  };
  await start()();
  expect(owner).toBe(String(process.pid));
});

it('shows no account what another one asked for', async () => {
  const preview = start();
  let answer = (_: Response) => {};
  service = () =>
    new Promise((resolve) => {
      answer = resolve;
    });
  const forAda = preview();
  // Ada's sound must be on its way before the account changes; otherwise the check before the
  // upload would end her preview and nothing would be sent.
  await expect.poll(() => uploads).toHaveLength(1);
  credential = 'bob';
  // Bob's request will overwrite `answer`, so the function that answers Ada is kept aside.
  const answerAda = answer;
  const forBob = preview();
  await expect.poll(() => uploads).toHaveLength(2);
  answerAda(heard('for Ada'));
  expect(await forAda).toBeNull();
  answer(heard('for Bob'));
  expect(await forBob).toMatchObject({ title: 'for Bob' });
  credential = 'ada';
  // A different title shows that the late answer for Ada wasn't stored either.
  service = async () => heard('for Ada again');
  expect(await preview()).toMatchObject({ title: 'for Ada again' });
});

it.each([
  ['it is looked up', lookUps],
  ['the sound is being cut', cuts],
])('sends nothing when the account changes while %s', async (_, step) => {
  // Changes the account in the middle of the step, so the preview has begun for Ada and must
  // notice before it uploads.
  step.mockImplementation(() => {
    credential = 'bob';
  });
  expect(await start()()).toBeNull();
  expect(uploads).toHaveLength(0);
});

it('stops when nobody waits any longer, and begins anew for who asks then', async () => {
  const preview = start();
  const stopped = vi.fn();
  // Never answers by itself; only an abort ends it.
  service = (signal) =>
    new Promise((_, reject) =>
      signal.addEventListener('abort', () => {
        stopped();
        reject(signal.reason);
      }),
    );
  const leaves = [new AbortController(), new AbortController()];
  const waiting = leaves.map(({ signal }) => preview(undefined, { signal }));
  await expect.poll(() => uploads).toHaveLength(1);
  // The first to leave gets null at once, while the request goes on for the second. Only when that
  // one leaves too is it stopped.
  leaves[0]!.abort();
  expect(await waiting[0]).toBeNull();
  expect(stopped).not.toHaveBeenCalled();
  leaves[1]!.abort();
  expect(await waiting[1]).toBeNull();
  expect(stopped).toHaveBeenCalledTimes(1);
  service = async () => heard('Hello');
  expect(await preview()).toMatchObject({ title: 'Hello' });
});

it('sends nothing while a refusal stands, until the plan changes', async () => {
  const preview = start();
  service = async () => refused();
  const refusal = await preview();
  expect(refusal).toMatchObject({ code: 'preview_budget', scope: 'day' });
  service = async () => heard('Hello');
  // Another window gets the same refusal, since it holds for the account and not for one stretch
  // of sound.
  expect(await preview({ start: 1, end: 2 })).toEqual(refusal);
  expect(uploads).toHaveLength(1);
  plan = 'pro';
  // Plan lookups are shared for 5 seconds, so the clock has to move that far before the new plan
  // is noticed.
  time += 5_000;
  expect(await preview()).toMatchObject({ title: 'Hello' });
});

// The rows fail at different points: the first by its status, the last with status 200 but a
// message in place of words, after blanks that JSON.parse skips.
it.each([
  ['a service in trouble', async () => new Response('{}', { status: 500 })],
  ['an answer with a broken word', async () => Response.json({ words: [{ word: 'x' }], title: '' })],
  ['an answer that says what failed', async () => new Response('  {"message":"no"}')],
])('answers nothing for %s, and asks again the next time', async (_, broken) => {
  const preview = start();
  service = broken;
  expect(await preview()).toBeNull();
  service = async () => heard('Hello');
  expect(await preview()).toMatchObject({ title: 'Hello' });
});

it('works for nobody in particular when no account is known, and for no one who isn’t signed in', async () => {
  lookUps.mockImplementation(() => {
    throw new Error('no profile');
  });
  const preview = start();
  const phases: unknown[] = [];
  const onProgress: Waiting['onProgress'] = (progress) => phases.push('phase' in progress && progress.phase);
  expect(await preview(undefined, { onProgress }, { profile: 'street' })).toMatchObject({ title: 'Hello' });
  expect(phases).toEqual(['audio', 'listen']);
  // Without a known account there is nobody to keep the answer for, so no cache folder appears.
  expect(readdirSync(folder)).toEqual(['talk.mp4']);
  credential = '';
  expect(await preview()).toBeNull();
  // The one upload is that of the first preview; without a credential the second ended before any
  // sound was cut.
  expect(uploads).toHaveLength(1);
});
