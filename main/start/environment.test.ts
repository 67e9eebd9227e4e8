import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, it } from 'vitest';
import { backendBase, isAllowedApiUrl, SERVICE_ORIGIN } from '../backend/backendOrigin.ts';
import { devRendererUrl, loadDevEnv, parseEnvFile, sealPackagedEnv } from './environment.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-env-'));
afterAll(() => rmSync(folder, { recursive: true }));
const build = (isPackaged: boolean) => ({ isPackaged, resourcesPath: folder, workingFolder: folder });

it.each([
  ['A=1\r', ['A', '1']],
  ['  _b2 =  two words  ', ['_b2', 'two words']],
  ['A="x = y"', ['A', 'x = y']],
  ["A='x'", ['A', 'x']],
  ['A="', ['A', '']],
  [`A="x'`, ['A', `"x'`]],
  ['A=', ['A', '']],
  ['# A=1', undefined],
])('reads the line %j', (line, expected) => {
  expect(parseEnvFile(line)).toEqual({ values: expected ? [expected] : [], brokenLines: [] });
});

it('keeps what is set already, lets the first file win, and names broken lines without their text', () => {
  writeFileSync(join(folder, '.env'), 'SET=file\nBOTH=env\nexport SECRET=hunter2\n');
  writeFileSync(join(folder, '.env.local'), 'BOTH=local\nLOCAL=1\n');
  const env: Record<string, string | undefined> = { SET: '' };
  const complaints = loadDevEnv(build(false), env);
  expect(env).toEqual({ SET: '', BOTH: 'env', LOCAL: '1' });
  expect(complaints).toEqual([
    `${join(folder, '.env')}: line 3 is not of the form NAME=value and was skipped`,
  ]);
});

describe('an installed build', () => {
  const start = (demoEnv: string) => {
    writeFileSync(join(folder, 'demo.env'), demoEnv);
    const env = { LUMVEX_API_ORIGIN: 'https://stray', LUMVEX_PAGE_URL: 'http://localhost:5173' };
    sealPackagedEnv('before-env-file', true, env);
    loadDevEnv(build(true), env);
    sealPackagedEnv('after-env-file', true, env);
    return env;
  };

  it('takes its backend from its own file or the constant, and no development page', () => {
    expect(backendBase(true, start('LUMVEX_PAGE_URL=http://x'))).toBe(SERVICE_ORIGIN);
    const env = start('LUMVEX_API_ORIGIN=https://demo.example/');
    expect(backendBase(true, env)).toBe('https://demo.example');
    expect(devRendererUrl(true, env)).toBe('');
    expect(env).not.toHaveProperty('LUMVEX_PAGE_URL');
  });
});

it.each([
  [`${SERVICE_ORIGIN}/api/me`, true, true],
  [`${SERVICE_ORIGIN}:8443/api/me`, true, false],
  [`${SERVICE_ORIGIN.replace('https', 'http')}/api/me`, true, false],
  ['http://localhost:3000/api/me', true, false],
  ['http://localhost:3000/api/me', false, true],
  ['https://127.0.0.1:9/x', false, true],
  ['file:///etc/passwd', false, false],
  ['http://localhost.evil.example/', false, false],
  [null, false, false],
])('%s from an installed build (%s) is allowed: %s', (url, isPackaged, allowed) => {
  expect(isAllowedApiUrl(url, isPackaged, {})).toBe(allowed);
});
