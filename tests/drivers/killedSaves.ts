import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'esbuild';
import { readProject, removeLeftOversOf } from '../../main/projects/files/projectOnDisk.ts';
import { fileOf } from './records/projectDrafts.ts';

/** Kills a process that saves a project of a megabyte at random moments, until so many saves are confirmed. */
export async function killDuringSaves(saves: number) {
  const writer = 'build/tests/projectWriter.mjs';
  // Not by the build script, which would take a benchmark that holds it for its own start.
  await build({
    entryPoints: ['tests/fixtures/projectWriter.ts'],
    outfile: writer,
    bundle: true,
    platform: 'node',
    format: 'esm',
    packages: 'external',
  });
  const folder = mkdtempSync(join(tmpdir(), 'tessary-kills-'));
  const path = join(folder, 'a.tessary');
  writeFileSync(path, JSON.stringify({ ...fileOf('edit'), save: 0, ballast: 'x'.repeat(2 ** 20) }));
  const found = { kills: 0, midWrite: 0, losses: [] as string[] };
  for (let confirmed = 0; confirmed < saves; found.kills++) {
    const child = spawn(process.execPath, [writer, path], { stdio: ['ignore', 'pipe', 'inherit'] });
    child.stdout.once('data', () => setTimeout(() => child.kill('SIGKILL'), Math.random() * 40));
    child.stdout.on('data', (lines) => {
      confirmed = Number(String(lines).trim().split('\n').at(-1));
    });
    const [, signal] = await once(child, 'close');
    const read = await readProject(path);
    if (readdirSync(folder).length > 1) found.midWrite++;
    if (signal === 'SIGKILL' && read.ok && Number(read.document.save) >= confirmed) continue;
    found.losses.push(`after save ${confirmed}: ${read.ok ? `save ${read.document.save}` : read.reason}`);
    break;
  }
  // As the next open does.
  await removeLeftOversOf(path);
  const leftOver = readdirSync(folder).filter((name) => name !== 'a.tessary');
  rmSync(folder, { recursive: true });
  return { ...found, leftOver };
}
