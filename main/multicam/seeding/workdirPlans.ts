import { readFile, stat } from 'node:fs/promises';
import { BoundedMap } from '../../../shared/general/boundedMap.ts';
import { createSingleFlight } from '../../../shared/general/singleFlight.ts';
import { cameraFiles } from '../../../shared/multicam/cameras.ts';
import { parseMulticamAnalysis } from '../../../shared/multicam/parseAnalysis.ts';
import { cameraKey, workdirInputs } from '../../../shared/multicam/rig.ts';
import type { Rig } from '../../../shared/records/multicam.ts';
import { PROJECT_MAX_BYTES } from '../../../shared/records/projectFile.ts';
import { parsePlanText } from '../plan/planMemo.ts';
import { planPathOf, type RigFolders } from '../rigFolders.ts';

const PLAN_CACHE_MAX = 4;

interface PlanRead {
  size: number;
  mtimeMs: number;
  /** Null for a plan that is of no use. */
  text: string | null;
  cameraKeys: string[];
}

/** Answers `workdirPlanText`: the text of a rig's saved plan, for every autosave, so it is read only when it changed. */
export function createWorkdirPlans({ existingRigWorkdir }: RigFolders) {
  const folders = new Map<string, string>();
  const reads = new BoundedMap<string, PlanRead>(PLAN_CACHE_MAX);
  const lookups = createSingleFlight<PlanRead | null>();

  async function workdirPlan(path: string): Promise<PlanRead | null> {
    const stats = await stat(path);
    if (!stats.isFile()) return null;
    const { size, mtimeMs } = stats;
    const known = reads.get(path);
    if (known?.size === size && known.mtimeMs === mtimeMs) return known;
    const text = size <= PROJECT_MAX_BYTES ? await readFile(path, 'utf8') : '';
    const analysis = parseMulticamAnalysis(parsePlanText(text));
    const cameraKeys = analysis?.cameras.map(cameraFiles).map(cameraKey) ?? [];
    const read = { size, mtimeMs, text: analysis && text, cameraKeys };
    reads.set(path, read);
    return read;
  }

  async function lookUp(key: string, rig: Rig): Promise<PlanRead | null> {
    const folder = folders.get(key) ?? (await existingRigWorkdir(rig).catch(() => null));
    const read = folder ? await workdirPlan(planPathOf(folder)).catch(() => null) : null;
    if (folder && read) folders.set(key, folder);
    else folders.delete(key);
    return read;
  }

  return async (rig: Rig): Promise<string | null> => {
    const key = workdirInputs(rig).join('\n');
    const read = await lookups.run(key, () => lookUp(key, rig));
    return read?.cameraKeys.join('\n') === rig.map(cameraKey).join('\n') ? read.text : null;
  };
}
