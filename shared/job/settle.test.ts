import { expect, test } from 'vitest';
import { settleRequest } from './settle.ts';

const api = { baseUrl: 'http://127.0.0.1:3000', sessionToken: 'token.signature', jobId: 'a/b' };

test('forms a request that carries the credential and cannot leave the path of its job', () => {
  expect(settleRequest(api, { outcome: 'done' })).toMatchObject({
    url: 'http://127.0.0.1:3000/api/jobs/a%2Fb/settle',
    headers: { authorization: 'Bearer token.signature', origin: 'http://127.0.0.1:3000' },
    body: '{"outcome":"done"}',
  });
});

test.each([
  ['without a credential', { sessionToken: '' }],
  ['without a job', { jobId: '' }],
  ['to another machine in the clear', { baseUrl: 'http://example.com' }],
  ['to no address', { baseUrl: '' }],
])('sends nothing %s', (_, change) => {
  expect(settleRequest({ ...api, ...change }, { outcome: 'failed', stage: 'composite' })).toBeNull();
});
