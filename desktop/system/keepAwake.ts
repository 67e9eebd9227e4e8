import { type ChildProcess, spawn } from 'node:child_process';
import type { Unsubscribe } from '../types.ts';

const WINDOWS = `$type = Add-Type -PassThru -Name Power -Namespace Desktop -MemberDefinition '[DllImport("kernel32.dll")] public static extern uint SetThreadExecutionState(uint flags);'
[void]$type::SetThreadExecutionState([uint32]2147483649)
[void][Console]::In.ReadToEnd()`;

/** Each of these holds the computer awake until its input ends, which also happens when the host is killed. */
function command(platform: NodeJS.Platform, name: string, reason: string): [string, string[]] {
  if (platform === 'darwin') return ['caffeinate', ['-i', 'cat']];
  if (platform === 'win32') return ['powershell.exe', ['-NoProfile', '-Command', WINDOWS]];
  return ['systemd-inhibit', ['--what=idle:sleep', `--who=${name}`, `--why=${reason}`, 'cat']];
}

export function keepAwake(name: string, reason: string, platform = process.platform): Unsubscribe {
  const child: ChildProcess = spawn(...command(platform, name, reason), {
    stdio: ['pipe', 'ignore', 'ignore'],
    windowsHide: true,
  });
  child.on('error', () => {});
  child.stdin?.on('error', () => {});
  return () => void child.stdin?.end();
}
