import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { collectDiagnostics } from './diagnostics.ts';
import { openLogFile } from './logFile.ts';
import { getLogger, openSinks } from './logger.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-log-'));
afterAll(() => rmSync(folder, { recursive: true }));
const read = (name: string) => readFileSync(join(folder, name), 'utf8');

it('writes lines with level, scope and detail, early ones included, and leaves out finer ones', () => {
  const log = getLogger('launch');
  log.info('launched with 1 project(s): a.tessary');
  log.debug('too fine');
  openSinks(openLogFile(folder), 'info', false);
  log.warn('odd', { runId: 'run-1', nested: { code: 3 } });
  log.debug('too fine');
  const lines = read('main.log').trimEnd().split('\n');
  expect(lines).toHaveLength(2);
  expect(lines[0]).toMatch(/^\[[\d-]{10} [\d:.]{12}\] \[info\] \(launch\) launched with 1 project/);
  expect(lines[1]).toMatch(/\[warn\] \(launch\) odd \{ runId: 'run-1', nested: \{ code: 3 \} \}$/);
});

it('starts a new file when one is full, and keeps two at most', () => {
  const rotating = join(folder, 'rotating');
  const file = openLogFile(rotating, 10);
  for (const line of ['first line', 'second line', 'third line']) file.write(line);
  expect(readFileSync(join(rotating, 'main.old.log'), 'utf8')).toBe('second line\n');
  expect(readFileSync(join(rotating, 'main.log'), 'utf8')).toBe('third line\n');
  rmSync(join(rotating, 'main.log'));
  file.write('after somebody cleaned up');
  expect(readFileSync(join(rotating, 'main.log'), 'utf8')).toBe('after somebody cleaned up\n');
});

it('survives a log that cannot be written', () => {
  const write = vi.fn(() => {
    throw new Error('disk full');
  });
  openSinks({ write }, 'nonsense', false);
  getLogger('main').info('still running');
  expect(write).toHaveBeenCalledOnce();
});

it('gathers header, logs and the newest timing records', () => {
  const source = {
    appVersion: '0.1.0',
    runtime: { name: 'chromium', version: '' },
    logFolder: join(folder, 'none'),
    timingFolder: join(folder, 'timing'),
  };
  const bare = collectDiagnostics(source).split('\n');
  expect(bare.slice(0, 3)).toEqual(['==== Tessary diagnostics ====', 'app:      0.1.0', 'chromium: unknown']);
  expect(bare.slice(5)).toEqual(['='.repeat(28), '', '', '---- timing ----', '(no timing records)']);

  mkdirSync(source.timingFolder);
  for (let i = 10; i < 35; i++) writeFileSync(join(source.timingFolder, `${i}.json`), `{"n":${i}}`);
  mkdirSync(source.logFolder);
  writeFileSync(join(source.logFolder, 'main.log'), 'a line\n');
  mkdirSync(join(source.logFolder, 'main.old.log'));
  const full = collectDiagnostics(source);
  expect(full).toContain(
    '\n\n---- main.log ----\na line\n\n---- main.old.log ----\n(unreadable)\n\n---- timing/15.json',
  );
  expect(full.match(/timing\/\d+\.json/g)).toHaveLength(20);
  expect(full.endsWith('---- timing/34.json ----\n{"n":34}')).toBe(true);
});
