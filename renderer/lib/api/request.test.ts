/*
 * Drives req and api against a fake host on window: its apiFetch records each request in sent,
 * then returns or throws what the test put in reply. A test sets demoKey before its first request,
 * because request.ts asks for the key once and keeps it. Session signals are collected in the
 * order in which they arrive.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { ApiReply } from '../../../bridge/records/host.ts';

let reply: ApiReply | Error;
let demoKey = '';
const sent: { url: string; init: { headers: Record<string, string>; body?: string } }[] = [];

async function load() {
  // Makes the imports below run afresh; otherwise the demo key remembered from an earlier test
  // would still be used.
  vi.resetModules();
  sent.length = 0;
  vi.stubGlobal('window', {
    lumvexConfig: { backendOrigin: 'http://backend' },
    lumvex: {
      log() {},
      getDemoKey: async () => demoKey,
      async apiFetch(url: string, init: (typeof sent)[number]['init']) {
        sent.push({ url, init });
        if (reply instanceof Error) throw reply;
        return reply;
      },
    },
  });
  const request = await import('./request.ts');
  const signals: string[] = [];
  request.onSessionLost(() => signals.push('lost'));
  request.onEmailUnverified(() => signals.push('unverified'));
  // Imported after the same reset, api.ts shares this instance of request.ts, and with it the demo
  // key and the listeners.
  return { ...request, signals, api: (await import('./api.ts')).api };
}

beforeEach(() => {
  demoKey = '';
});

const answer = (status: number, body = ''): ApiReply => ({ status, ok: status < 300, body });
const code = (text: string) => JSON.stringify({ code: text });

// The columns are name, path, reply, expected code and expected signals. The huge refusal holds
// the right code, but its body is over the limit of 16,384 characters, so the code isn't read and
// no signal is sent.
it.each<[string, string, ApiReply | Error, string, string[]]>([
  ['a lost session', '/api/me', answer(401), 'LMX-AUTH-1003', ['lost']],
  ['a wrong password', '/api/auth/sign-in/email', answer(401), 'LMX-API-2001', []],
  [
    'an unverified address',
    '/api/jobs/start',
    answer(403, code('email_unverified')),
    'LMX-AUTH-1004',
    ['unverified'],
  ],
  ['another refusal', '/api/jobs/start', answer(403, code('other')), 'LMX-API-2001', []],
  ['a huge refusal', '/x', answer(403, code('email_unverified') + ' '.repeat(16_384)), 'LMX-API-2001', []],
  ['a page where JSON was due', '/api/me', answer(200, '<html>'), 'LMX-API-2001', []],
  ['no connection', '/api/me', new Error('refused'), 'LMX-API-2002', []],
])('%s fails with its code', async (_name, path, given, expected, signals) => {
  reply = given;
  const page = await load();
  await expect(page.req(path)).rejects.toMatchObject({ code: expected, detail: { path } });
  expect(page.signals).toEqual(signals);
});

it('tells a demo build that its budget is used up, not that tokens are missing', async () => {
  // Any non-empty key makes this a demo build. Its 402 becomes a plain Error without a status,
  // which isOutOfTokens doesn't match.
  demoKey = 'key';
  reply = answer(402);
  const page = await load();
  const failure = await page.api.startJob({ mode: 'edit', durationSec: 60 }).catch((error: Error) => error);
  expect(failure).toMatchObject({ message: 'Demo access unavailable: the demo budget is used up.' });
  expect(page.isOutOfTokens(failure)).toBe(false);
  expect(sent[0]?.init.headers.authorization).toBe('Bearer key');
});

it('checks what callers build on', async () => {
  // The number arrives as text, which the check of totalTokens must refuse.
  reply = answer(200, '{"totalTokens":"6"}');
  const { api } = await load();
  await expect(api.estimate({ mode: 'clips', durationSec: 600 })).rejects.toMatchObject({
    code: 'LMX-API-2001',
  });
  expect(sent[0]?.init.body).toBe('{"mode":"clips","voiceover":false,"durationSec":600}');
  // The body isn't JSON, so this passes only if a 204 returns before parsing.
  reply = answer(204, 'x');
  await api.releaseJob('a/b');
  expect(sent[1]).toMatchObject({
    url: 'http://backend/api/jobs/a%2Fb/fail',
    init: { body: '{"stage":"cancelled"}' },
  });
});
