import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { runPowerShell } from './powerShell.ts';
import { runProgram } from './runProgram.ts';

const POWER_FOLDER = '/sys/class/power_supply';

/** On Linux each supply is a folder of small files: a plugged-in mains beats any battery. */
export function linuxOnBattery(folder = POWER_FOLDER): boolean | null {
  const read = (supply: string, fact: string) => {
    try {
      return readFileSync(join(folder, supply, fact), 'utf8').trim();
    } catch {
      return '';
    }
  };
  try {
    const supplies = readdirSync(folder);
    if (supplies.some((supply) => read(supply, 'type') === 'Mains' && read(supply, 'online') === '1'))
      return false;
    // The batteries of mice and keyboards have the scope "Device".
    return supplies.some(
      (supply) => read(supply, 'status') === 'Discharging' && read(supply, 'scope') !== 'Device',
    );
  } catch {
    return null;
  }
}

async function askSystem(platform: NodeJS.Platform): Promise<boolean> {
  if (platform === 'darwin')
    return /'Battery Power'/.test((await runProgram('pmset', ['-g', 'batt'])).output);
  const script = `Add-Type -AssemblyName System.Windows.Forms
$answer = @([System.Windows.Forms.SystemInformation]::PowerStatus.PowerLineStatus -eq 'Offline')`;
  return (await runPowerShell<boolean>(script, null))[0] ?? false;
}

/** Outside Linux the query is slow, so each call returns the result of the previous one. */
export function createBatteryProbe(platform = process.platform): () => boolean | null {
  if (platform === 'linux') return () => linuxOnBattery();
  let known: boolean | null = null;
  const refresh = () =>
    void askSystem(platform).then(
      (answer) => {
        known = answer;
      },
      () => {},
    );
  refresh();
  return () => {
    refresh();
    return known;
  };
}
