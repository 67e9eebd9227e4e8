import { runProgram } from './runProgram.ts';

/** Runs a script with plain data in `$data`; the script leaves a list in `$answer`. */
export async function runPowerShell<T>(script: string, data: unknown): Promise<T[]> {
  const whole = `$ErrorActionPreference = 'Stop'
$utf8 = New-Object System.Text.UTF8Encoding $false
$data = (New-Object System.IO.StreamReader ([Console]::OpenStandardInput()), $utf8).ReadToEnd() | ConvertFrom-Json
${script}
$bytes = $utf8.GetBytes((ConvertTo-Json -Compress -InputObject @($answer)))
[Console]::OpenStandardOutput().Write($bytes, 0, $bytes.Length)`;
  const encoded = Buffer.from(whole, 'utf16le').toString('base64');
  const args = ['-NoProfile', '-NonInteractive', '-Sta', '-EncodedCommand', encoded];
  const { code, output, errors } = await runProgram('powershell.exe', args, JSON.stringify(data));
  if (code !== 0) throw new Error(`Windows could not do that. ${errors}`.trim());
  return JSON.parse(output || '[]');
}
