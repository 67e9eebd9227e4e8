// One command checks everything: types, style, imports, then both test projects side by side.
import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildAll } from './build.mjs';
import { ROOT, setUp } from './setup.mjs';

await setUp('test');

const scratch = mkdtempSync(join(tmpdir(), 'tessary-test-'));
const bin = (name) => join(ROOT, 'node_modules/.bin', name);
// The tests reach no network, and each of their hundreds of Node processes would first read all these certificates.
const env = { ...process.env, NO_COLOR: '1', NODE_EXTRA_CA_CERTS: undefined };

/** Runs a step with its output kept together, so that steps side by side stay readable. */
const step = (name, command, args) =>
  new Promise((resolve) => {
    const startedAt = Date.now();
    const child = spawn(command, args, { cwd: ROOT, env });
    let output = '';
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (chunk) => (output += chunk));
    child.on('error', (error) => (output += error.message));
    child.on('close', (code) => {
      const seconds = ((Date.now() - startedAt) / 1000).toFixed(1);
      console.log(`\n── ${name}: ${code === 0 ? 'ok' : 'failed'} (${seconds} s)\n${output.trimEnd()}`);
      resolve(code === 0);
    });
  });

const tests = async (project) => {
  const report = join(scratch, `${project}.json`);
  const ok = await step(`${project} tests`, bin('vitest'), [
    'run',
    '--project',
    project,
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${report}`,
  ]);
  try {
    const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, 'utf8'));
    return { passed: numPassedTests, failed: numFailedTests, ok };
  } catch {
    return { passed: 0, failed: 1, ok: false };
  }
};

const checks = Promise.all([
  step('types', bin('tsc'), ['-p', '.']),
  step('types of shared/', bin('tsc'), ['-p', 'shared']),
  step('style', bin('biome'), ['check', '.']),
  step('imports', process.execPath, ['scripts/checkImports.mjs']),
]);
await buildAll();
const results = await Promise.all([tests('unit'), tests('app')]);
const checksPassed = (await checks).every(Boolean);
rmSync(scratch, { recursive: true, force: true });

const passed = results.reduce((sum, result) => sum + result.passed, 0);
const failed = results.reduce((sum, result) => sum + result.failed, 0);
if (!checksPassed) console.log('\nA check of types, style or imports failed; see above.');
console.log(`\n${passed} passed, ${failed} failed`);
process.exit(checksPassed && results.every((result) => result.ok) ? 0 : 1);
