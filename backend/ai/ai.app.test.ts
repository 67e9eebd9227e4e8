/*
 * Runs a real backend with the real speech engine and talks to it over HTTP, so routes, sign-in,
 * budget, queue and child process are tested together. The setup speaks a short talk, has ffmpeg
 * turn it into AAC, and keeps the sound and its length for the previews that follow. Most previews
 * go through one helper that fills in a valid form, so a test names just the field it spoils.
 * Besides good answers, the tests cover refusals by status code and the end of the engine process
 * once a request is aborted.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import Database from 'better-sqlite3';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type BackendAnswer, startBackend, type TestBackend } from '../../tests/drivers/backend.ts';
import { engineProgram } from '../../tests/drivers/engineProgram.ts';
import { saidWords } from '../../tests/drivers/records/saidWords.ts';
import { wordErrorRate } from '../../tests/drivers/wordErrorRate.ts';
import { speak } from '../../tests/fixtures/speak.ts';

const TALK = ['What was the biggest mistake you ever made?', 'I hired forty people in three months.'];

const folder = mkdtempSync(join(tmpdir(), 'tessary-ai-'));
/**
 * Set once in the setup and shared by the tests below; the engine path is kept because one test
 * looks for it among the running processes.
 */
let backend: TestBackend;
let program: string;
let sound: Blob;
let durationSec: number;
beforeAll(async () => {
  program = await engineProgram();
  backend = await startBackend({ engineProgram: program });
  const spoken = await speak(TALK, 'rms', folder);
  // The talk lasts until its last spoken piece ends, which gives both the length told to the
  // backend and the bound for word times.
  durationSec = spoken.at(-1)!.end;
  const file = join(folder, 'talk.m4a');
  execFileSync('ffmpeg', ['-v', 'error', '-i', join(folder, 'speech.wav'), '-c:a', 'aac', file]);
  sound = new Blob([readFileSync(file)], { type: 'audio/mp4' });
});
afterAll(async () => {
  await backend.remove();
  rmSync(folder, { recursive: true });
});

/**
 * Sends one preview as a multipart form. The given fields are spread last, so `{ durationSec:
 * '601' }` replaces the default length, while an aborted signal makes the call reject.
 */
async function preview(
  credential: string,
  fields: Record<string, string> = {},
  { file = sound, signal }: { file?: Blob; signal?: AbortSignal } = {},
): Promise<Pick<BackendAnswer, 'status' | 'body'>> {
  const form = new FormData();
  form.append('file', file, 'audio.m4a');
  const all = { durationSec: String(Math.round(durationSec)), language: 'English', labels: '1', ...fields };
  for (const [name, value] of Object.entries(all)) form.append(name, value);
  const answer = await fetch(`${backend.origin}/api/ai/preview`, {
    method: 'POST',
    headers: { origin: backend.origin, authorization: `Bearer ${credential}` },
    body: form,
    signal,
  });
  return { status: answer.status, body: await answer.json() };
}

test('hears words with their times and their speaker, and finds a title', async () => {
  const { credential } = await backend.person();
  const { status, body } = await preview(credential);
  expect(status).toBe(200);
  const said = body.words.map(({ word }: { word: string }) => word).join(' ');
  // The talk has 15 words, so with errors counted per spoken word two mistakes pass (0.13) and
  // three fail (0.2).
  expect(wordErrorRate(TALK.join(' '), said)).toBeLessThan(0.15);
  expect(body.words.every((word: { speaker: number; end: number }) => word.speaker === 0)).toBe(true);
  expect(body.words.at(-1).end).toBeLessThan(durationSec + 0.2);
  expect(body).toMatchObject({ title: TALK[0], timing: { transcribeMs: expect.any(Number) } });
});

test('refuses who may not ask, and what it can’t hear', async () => {
  expect((await preview('nobody')).status).toBe(401);
  const stranger = await backend.ask('/api/auth/sign-up/email', {
    email: 'new@example.com',
    password: 'long enough',
    name: 'New',
  });
  // The bearer credential is the cookie without its name: the pattern cuts everything up to and
  // including the first equals sign.
  const credential = stranger.cookies.join('; ').replace(/^[^=]+=/, '');
  expect(await preview(credential)).toMatchObject({ status: 403, body: { code: 'email_unverified' } });

  const person = await backend.person();
  expect((await preview(person.credential, { durationSec: '601' })).status).toBe(400);
  expect((await preview(person.credential, { language: 'Welsh' })).status).toBe(422);
  // Noise passes the form check and fails in the engine. That happens before the first blank is
  // due, so the status can still be 500.
  expect((await preview(person.credential, {}, { file: new Blob(['noise']) })).status).toBe(500);

  const store = new Database(join(backend.dataFolder, 'tokens.sqlite'));
  const { id } = (await person.ask('/api/me')).body.user;
  // Fills the whole free day of six hours at once, so even a short preview goes over it. The
  // values follow the column order account, time, seconds.
  store.prepare('INSERT INTO preview_use VALUES (?, ?, ?)').run(id, Date.now(), 6 * 3600);
  store.close();
  const { status, body } = await preview(person.credential);
  expect([status, body]).toMatchObject([429, { code: 'preview_budget', scope: 'day' }]);
  expect(Date.parse(body.resetsAt)).toBeGreaterThan(Date.now());
});

test('stops listening when nobody waits for the answer', async () => {
  const { credential } = await backend.person();
  // The engine's path is an argument of its child process, so a matching line means that an engine
  // is running.
  const engines = () =>
    execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' })
      .split('\n')
      .filter((line) => line.includes(program));
  const leave = new AbortController();
  const asked = preview(credential, {}, { signal: leave.signal });
  // Leaving earlier could end the request before an engine exists, and the test would prove
  // nothing about stopping one.
  while (engines().length === 0) await wait(10);
  leave.abort();
  await expect(asked).rejects.toThrow();
  // Ends only when the process is gone; an engine that went on would run the test into its time
  // limit.
  while (engines().length > 0) await wait(10);
});

test('tells automatic editing of false starts and moments', async () => {
  const { ask } = await backend.person();
  const words = saidWords('And then I went to the I went to the station. The secret is that nobody cares.');
  const sent = words.map(({ text, start, end }) => ({ w: text, s: start, e: end }));
  expect((await ask('/api/ai/autoedit', { words: sent, language: 'English' })).body).toEqual({
    falseStarts: [{ from: 2, to: 5 }],
    moments: [{ at: 12 }],
  });
  expect((await ask('/api/ai/autoedit', { words: [{ w: 'x' }] })).status).toBe(400);
});
