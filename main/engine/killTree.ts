import { type ChildProcess, spawnSync } from 'node:child_process';

const REAP_TIMEOUT_MS = 2_000;

/** Ends a process and its direct children: an engine's ffmpeg would otherwise outlive it. */
export function killTree(child: ChildProcess, signal?: NodeJS.Signals): void {
  if (child.pid !== undefined) {
    const id = String(child.pid);
    const [command, args] =
      process.platform === 'win32' ? ['taskkill', ['/pid', id, '/T', '/F']] : ['pkill', ['-KILL', '-P', id]];
    // A missing command or a time-out is no reason to leave the process itself running.
    spawnSync(command as string, args as string[], {
      stdio: 'ignore',
      timeout: REAP_TIMEOUT_MS,
      windowsHide: true,
    });
  }
  child.kill(signal);
}
