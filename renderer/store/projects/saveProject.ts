import { lumvex } from '../../../bridge/client.ts';
import { errorText } from '../../../shared/general/errorText.ts';
import type { ProjectMode, ProjectSaveAsResult } from '../../../shared/records/projectFile.ts';
import { modeHasWork } from '../../lib/projects/projectAdapter.ts';
import { savedBeforeOther, writeFailed } from '../../lib/projects/projectTexts.ts';
import { showToast } from '../shell/toast.ts';
import { bind, presentState } from './bindings.ts';
import { lookFor } from './modeLooks.ts';
import { createBinding } from './projectBinding.ts';
import { bindingOf, projectLog } from './useProject.ts';
import { watchWork } from './watchWork.ts';
import { retryPartial, showNotReady, writeNow } from './writes.ts';

async function askHost(mode: ProjectMode, json: string): Promise<ProjectSaveAsResult | null> {
  try {
    return await lumvex().projectSaveAs(mode, json);
  } catch (error) {
    projectLog.warn(`save as threw: ${errorText(error)}`, { mode });
    return { ok: false, reason: 'io' };
  }
}

export async function saveAs(mode: ProjectMode): Promise<void> {
  if (!modeHasWork(mode)) return;
  const look = lookFor(mode);
  // Taken before the dialog: what changes while it is open is then saved as a change.
  const { written, json } = presentState(mode, look, bindingOf(mode)?.ids);
  if (json === null) return showNotReady(mode);
  const isSameWork = watchWork(mode);
  const result = await askHost(mode, json);
  if (result === null) return;
  if (!result.ok) {
    projectLog.warn(`save as failed: ${result.reason}`, { mode });
    showToast(writeFailed(result.reason), { tone: 'warn' });
    return;
  }
  // The next autosave would put what is open now in the place of what was saved.
  if (!isSameWork()) return void showToast(savedBeforeOther(result.name));
  const { handle, name } = result;
  const binding = createBinding(mode, { handle, name, owner: 'match' }, written);
  bind(binding, look);
  if (result.partial) retryPartial(binding);
}

export async function save(mode: ProjectMode): Promise<void> {
  if (!modeHasWork(mode)) return;
  const binding = bindingOf(mode);
  await (binding ? writeNow(binding, true) : saveAs(mode));
}
