import type { DialogFilter } from '../types.ts';
import type { SystemDialogs } from './dialogs.ts';
import { runPowerShell } from './powerShell.ts';

const filterText = (filters: readonly DialogFilter[] = []) =>
  filters
    .map(({ name, extensions }) => `${name}|${extensions.map((ending) => `*.${ending}`).join(';')}`)
    .join('|');

/** An invisible window in front of all others: without it the dialog opens behind the browser. */
const FORMS = `Add-Type -AssemblyName System.Windows.Forms
[System.Windows.Forms.Application]::EnableVisualStyles()
$front = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true }`;

const FILE = `${FORMS}
if ($data.kind -eq 'folder') {
  $dialog = New-Object System.Windows.Forms.FolderBrowserDialog
  $dialog.Description = $data.title
  $dialog.SelectedPath = $data.path
} else {
  $dialog = if ($data.kind -eq 'save') { New-Object System.Windows.Forms.SaveFileDialog } else { New-Object System.Windows.Forms.OpenFileDialog }
  $dialog.Title = $data.title
  $dialog.Filter = $data.filter
  if ($data.path) {
    if (Test-Path -LiteralPath $data.path -PathType Container) { $dialog.InitialDirectory = $data.path }
    else {
      $dialog.InitialDirectory = Split-Path -Path $data.path
      $dialog.FileName = Split-Path -Path $data.path -Leaf
    }
  }
  if ($data.kind -eq 'open') { $dialog.Multiselect = $data.multiple }
}
if ($dialog.ShowDialog($front) -ne 'OK') { $answer = @() }
elseif ($data.kind -eq 'folder') { $answer = @($dialog.SelectedPath) }
else { $answer = @($dialog.FileNames) }`;

const MESSAGE = `${FORMS}
$form = New-Object System.Windows.Forms.Form -Property @{
  Text = $data.title; TopMost = $true; StartPosition = 'CenterScreen'; FormBorderStyle = 'FixedDialog'
  MaximizeBox = $false; MinimizeBox = $false; AutoSize = $true; AutoSizeMode = 'GrowAndShrink'
}
$rows = New-Object System.Windows.Forms.FlowLayoutPanel -Property @{ FlowDirection = 'TopDown'; AutoSize = $true; Padding = 16 }
$text = New-Object System.Windows.Forms.Label -Property @{ Text = $data.text; AutoSize = $true; MaximumSize = '420,0' }
$row = New-Object System.Windows.Forms.FlowLayoutPanel -Property @{ AutoSize = $true; Margin = '0,16,0,0' }
$form.Tag = $data.cancelId
for ($i = 0; $i -lt $data.buttons.Count; $i++) {
  $button = New-Object System.Windows.Forms.Button -Property @{ Text = $data.buttons[$i]; AutoSize = $true; Tag = $i }
  $button.Add_Click({ $form.Tag = $this.Tag; $form.Close() })
  $row.Controls.Add($button)
  if ($i -eq $data.defaultId) { $form.AcceptButton = $button }
  if ($i -eq $data.cancelId) { $form.CancelButton = $button }
}
$rows.Controls.Add($text)
$rows.Controls.Add($row)
$form.Controls.Add($rows)
[void]$form.ShowDialog()
$answer = @([int]$form.Tag)`;

export const windowsDialogs: SystemDialogs = {
  open: ({ title = '', defaultPath = '', filters, multiple = false, folder }) =>
    runPowerShell<string>(FILE, {
      kind: folder ? 'folder' : 'open',
      title,
      path: defaultPath,
      filter: filterText(filters),
      multiple,
    }),
  async save({ title = '', defaultPath = '', filters }) {
    const data = { kind: 'save', title, path: defaultPath, filter: filterText(filters) };
    return (await runPowerShell<string>(FILE, data))[0] ?? null;
  },
  async message({ title, message, detail, buttons, defaultId, cancelId }) {
    const text = detail ? `${message}\n\n${detail}` : message;
    const data = { title, text, buttons, defaultId, cancelId };
    return (await runPowerShell<number>(MESSAGE, data))[0] ?? cancelId;
  },
};
