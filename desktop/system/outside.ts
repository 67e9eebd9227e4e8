import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { NotificationOptions } from '../types.ts';
import { onPath } from './onPath.ts';
import { runPowerShell } from './powerShell.ts';
import { runProgram, startProgram } from './runProgram.ts';

/** What leaves the application: documents and links opened elsewhere, folders shown, notes on the desktop. */
export interface Outside {
  /** Opens a path or an address with its own application; the empty text when it worked, else the error text. */
  open(target: string): Promise<string>;
  reveal(path: string): void;
  canNotify(): boolean;
  /** Settles with true when the person clicked the note. */
  notify(name: string, options: NotificationOptions): Promise<boolean>;
}

/** Some openers stay until their document is closed; one that runs this long has found its application. */
const OPENER_LIMIT_MS = 3000;

const opened = async (program: string, target: string): Promise<string> => {
  let limit: NodeJS.Timeout | undefined;
  const failure = startProgram(program, [target]).then((code) =>
    code === 0 ? '' : `No application could open ${target}.`,
  );
  const works = new Promise<string>((resolve) => {
    limit = setTimeout(resolve, OPENER_LIMIT_MS, '');
  });
  const result = await Promise.race([failure, works]);
  clearTimeout(limit);
  return result;
};

const linux: Outside = {
  open: (target) => opened('xdg-open', target),
  async reveal(path) {
    // A comma would begin the next entry of the list.
    const url = pathToFileURL(path).href.replaceAll(',', '%2C');
    const { code } = await runProgram('dbus-send', [
      '--session',
      '--print-reply',
      '--dest=org.freedesktop.FileManager1',
      '/org/freedesktop/FileManager1',
      'org.freedesktop.FileManager1.ShowItems',
      `array:string:${url}`,
      'string:',
    ]);
    if (code !== 0) startProgram('xdg-open', [dirname(path)]);
  },
  canNotify: () => onPath('notify-send') !== null,
  async notify(name, { title, body }) {
    const note = [`--app-name=${name}`, '--', title, body];
    const { code, output } = await runProgram('notify-send', ['--action=default=Open', ...note]);
    // Older versions know no actions.
    if (code !== 0) await runProgram('notify-send', note);
    return output.trim() === 'default';
  },
};

const mac: Outside = {
  open: (target) => opened('open', target),
  reveal: (path) => void startProgram('open', ['-R', path]),
  canNotify: () => true,
  async notify(_name, { title, body }) {
    const script =
      'on run {noteTitle, noteBody}\ndisplay notification noteBody with title noteTitle\nend run';
    await runProgram('osascript', ['-e', script, title, body]);
    return false;
  },
};

const WINDOWS_NOTE = `Add-Type -AssemblyName System.Windows.Forms, System.Drawing
$icon = New-Object System.Windows.Forms.NotifyIcon -Property @{ Icon = [System.Drawing.SystemIcons]::Information; Visible = $true }
$script:clicked = $false
$icon.Add_BalloonTipClicked({ $script:clicked = $true })
$icon.ShowBalloonTip(8000, $data.title, $data.body, 'None')
$until = (Get-Date).AddSeconds(10)
while (-not $script:clicked -and (Get-Date) -lt $until) { [System.Windows.Forms.Application]::DoEvents(); Start-Sleep -Milliseconds 100 }
$icon.Dispose()
$answer = @($script:clicked)`;

const windows: Outside = {
  open: (target) =>
    // Not `Start-Process`, which takes the brackets in a file's name for a pattern.
    runPowerShell('[void][System.Diagnostics.Process]::Start($data.target)', { target }).then(
      () => '',
      (error: Error) => error.message,
    ),
  // Two arguments: as one, a path with blanks is quoted together with the switch, which then isn't understood.
  reveal: (path) => void startProgram('explorer.exe', ['/select,', path]),
  canNotify: () => true,
  notify: async (_name, { title, body }) =>
    (await runPowerShell<boolean>(WINDOWS_NOTE, { title, body }))[0] === true,
};

export const systemOutside = (platform = process.platform): Outside =>
  platform === 'darwin' ? mac : platform === 'win32' ? windows : linux;
