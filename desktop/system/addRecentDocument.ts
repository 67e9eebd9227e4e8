import { runPowerShell } from './powerShell.ts';

/** Only Windows takes entries from any program. */
export function addRecentDocument(path: string, platform = process.platform): void {
  if (platform !== 'win32') return;
  const script = `$shell = Add-Type -PassThru -Name Shell -Namespace Desktop -MemberDefinition '[DllImport("shell32.dll", CharSet = CharSet.Unicode)] public static extern void SHAddToRecentDocs(uint flags, string path);'
$shell::SHAddToRecentDocs(3, $data.path)
$answer = @()`;
  runPowerShell(script, { path }).catch(() => {});
}
