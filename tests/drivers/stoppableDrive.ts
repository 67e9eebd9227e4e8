import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { closeSync, existsSync, openSync } from 'node:fs';
import { join } from 'node:path';
import { buildProgram } from './buildProgram.ts';
import { scratchFolder } from './scratchFolder.ts';

/** Only the system's administrator may mount such a drive. */
export const canMountDrive = existsSync('/dev/fuse') && process.getuid?.() === 0;

const SILENCER = 'fall-silent';

/** A drive with the files of a folder, which can fall silent: whoever reads from it then waits, and can't be stopped. */
export async function mountDrive(folder: string) {
  const program = await buildProgram('tests/fixtures/driveServer.ts');
  const path = scratchFolder();
  const device = openSync('/dev/fuse', 'r+');
  const stdio = ['ignore', 'inherit', 'inherit', device] as const;
  const options = 'ro,fd=3,rootmode=40000,user_id=0,group_id=0,allow_other';
  const { status } = spawnSync('mount', ['-i', '-t', 'fuse', '-o', options, 'drive', path], {
    stdio: [...stdio],
  });
  const server = spawn(process.execPath, [program, folder, '3', SILENCER], { stdio: [...stdio] });
  closeSync(device);
  if (status !== 0) throw new Error('the drive could not be mounted');
  const stop = (): void => void existsSync(join(path, SILENCER));
  return {
    path,
    stop,
    goOn: () => server.kill('SIGCONT'),
    /** Goes on by itself, also when this very process waits for an answer and can't call `goOn`. */
    stopFor(sec: number) {
      spawn('sh', ['-c', `sleep ${sec}; kill -CONT ${server.pid}`]);
      stop();
    },
    [Symbol.dispose]() {
      server.kill('SIGKILL');
      execFileSync('umount', ['-l', path]);
    },
  };
}
