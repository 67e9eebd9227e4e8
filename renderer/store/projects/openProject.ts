import { errorText } from '../../../shared/general/errorText.ts';
import { FONT_PAIRS } from '../../../shared/looks/lookValidation.ts';
import type { ProjectLook } from '../../../shared/records/looks.ts';
import type { ProjectMode, ProjectOpenResult } from '../../../shared/records/projectFile.ts';
import { ensureFontLoaded } from '../../lib/fonts/fontRegistry.ts';
import { lookIo } from '../../lib/looks/lookIo.ts';
import { revalidateLook } from '../../lib/looks/revalidateLook.ts';
import type { SlotLook } from '../../lib/projects/lookSlots.ts';
import { adapterOf, modeSlices, OpenRefused, sameSlices } from '../../lib/projects/projectAdapter.ts';
import { foreignNote, OPEN_FAILED, projectOpenMessage } from '../../lib/projects/projectTexts.ts';
import { useEditor } from '../editor/useEditor.ts';
import { dismissToast, showToast } from '../shell/toast.ts';
import { bindOpened, unbind } from './bindings.ts';
import { flushNow, isSaved } from './flush.ts';
import { activeMode, lookFor } from './modeLooks.ts';
import { createBinding, type ProjectBinding } from './projectBinding.ts';
import { relink } from './relink.ts';
import { isRefused, mayReplace } from './replaceWork.ts';
import { bindingOf, projectLog, useProject } from './useProject.ts';
import { schedule, waitBounded } from './writes.ts';

type Opened = Extract<ProjectOpenResult, { ok: true }>;

/** What a failed open puts back. */
interface Before {
  active: ProjectMode;
  binding: ProjectBinding | null;
  look: SlotLook;
  saved: boolean;
}

const warn = (text: string): void => void showToast(text, { tone: 'warn' });

const registerKeptFonts = ({ caption, title }: ProjectLook): Promise<unknown> =>
  Promise.all(
    [caption, title].flatMap((look) =>
      FONT_PAIRS.map(([family, file]) => ensureFontLoaded(look[family], look[file])),
    ),
  );

function putBack(mode: ProjectMode, { active, binding, look, saved }: Before): void {
  if (binding) {
    bindOpened(binding, look);
    if (!saved) {
      binding.key = null;
      schedule(binding);
    }
  }
  if (mode === activeMode() && active !== mode) useEditor.getState().setMode(active);
}

function openFailed(mode: ProjectMode, error: unknown, before: Before, isUntouched: boolean): void {
  projectLog.warn(`open failed${isUntouched ? ', nothing changed' : ' part-way'}: ${errorText(error)}`, {
    mode,
  });
  if (isUntouched) {
    putBack(mode, before);
    warn(error instanceof OpenRefused ? error.message : OPEN_FAILED);
  } else if (!before.binding) warn(OPEN_FAILED);
  else
    warn(
      `${OPEN_FAILED} “${before.binding.name}” is closed${before.saved ? '; your work up to now is saved in it' : ''}.`,
    );
}

type CheckedLook = Awaited<ReturnType<typeof revalidateLook>>;

/** Fetching a font may take half a minute. */
const PATIENCE_MS = 400;

async function checkLook({ project, name }: Opened): Promise<CheckedLook> {
  let notice: number | null = null;
  const patience = setTimeout(() => {
    notice = showToast(`Opening “${name}”…`, { ms: 0 });
  }, PATIENCE_MS);
  const checked = await revalidateLook(project.look, lookIo);
  await registerKeptFonts(checked.look);
  clearTimeout(patience);
  if (notice !== null) dismissToast(notice);
  return checked;
}

/** Puts the file's work into its mode and binds the two. Answers what the user should know of it. */
async function takeIn(
  { project, handle, name, ownerMatches }: Opened,
  { paths, isLocated }: NonNullable<Awaited<ReturnType<typeof relink>>>,
  { notices, ...look }: CheckedLook,
): Promise<string[]> {
  const { mode } = project;
  const adapter = adapterOf(mode)!;
  const isNewer = (await adapter.apply(project[mode], { paths, ownerMatches, handle })) === true;
  // At once: what is edited before the two are bound would pass for saved.
  const binding = createBinding(mode, { handle, name, owner: ownerMatches ? 'match' : 'other' });
  binding.ids = new Map(Array.from(paths, ([id, path]) => [path, id]));
  bindOpened(binding, look);
  // A write makes the file this account's, whose former owner would pay for its transcripts again.
  if ((isLocated && ownerMatches) || isNewer) {
    binding.force = true;
    schedule(binding);
  }
  const chargedAgain = ownerMatches ? null : adapter.chargedAgain();
  return chargedAgain ? [...notices, foreignNote(chargedAgain)] : notices;
}

async function openResult(answer: ProjectOpenResult): Promise<void> {
  if (!answer.ok) return warn(projectOpenMessage(answer.reason));
  const { mode, media } = answer.project;
  if (isRefused(mode, 'open')) return;
  const found = await relink(media, answer.relPaths).catch((error) => {
    projectLog.warn(`relink failed: ${errorText(error)}`, { mode });
    warn(OPEN_FAILED);
    return null;
  });
  if (!found) return;
  // Before the work is replaced: what is open stays open, and is saved, for as long as this takes.
  const look = await checkLook(answer);
  // Again: a run may have started while a question was open.
  if (!(await mayReplace(mode)) || isRefused(mode, 'open')) return;

  const binding = bindingOf(mode);
  const before: Before = { active: activeMode(), binding, look: lookFor(mode), saved: isSaved(mode) };
  unbind(mode);
  if (binding && !before.saved) projectLog.warn('opening over work its file may not hold', { mode });
  useEditor.getState().setMode(mode);
  const slices = modeSlices(mode);
  try {
    const notes = await takeIn(answer, found, look);
    useProject.setState(({ opens }) => ({ opens: opens + 1 }));
    if (notes.length > 0) warn(notes.join(' '));
  } catch (error) {
    openFailed(mode, error, before, sameSlices(slices, modeSlices(mode)));
  }
}

/** Opens the file that the host answers with, after every waiting change is saved: it may be that very file. */
export async function openProject(askHost: () => Promise<ProjectOpenResult | null>): Promise<void> {
  await waitBounded(flushNow(), 'open');
  const answer = await askHost().catch((error) => {
    projectLog.warn(`project open threw: ${errorText(error)}`);
    warn(OPEN_FAILED);
    return null;
  });
  if (answer) await openResult(answer);
}
