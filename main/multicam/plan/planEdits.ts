// The two changes that the host itself makes to a plan. Every field that they don't change stays as it was read.
import { readFileSync } from 'node:fs';
import { clamp } from '../../../shared/general/clamp.ts';
import { errorText } from '../../../shared/general/errorText.ts';
import { isNum, isRec, isStr } from '../../../shared/general/typeGuards.ts';
import { engineCoverage, masterAudioIndex } from '../../../shared/multicam/cameras.ts';
import { parseMulticamAnalysis } from '../../../shared/multicam/parseAnalysis.ts';
import { finiteOr0, isIndex, isSegmentList } from '../../../shared/multicam/planFields.ts';
import { rigLeads } from '../../../shared/multicam/rig.ts';
import type { AudioCameraAnswer, MulticamAnalysis, Rig } from '../../../shared/records/multicam.ts';
import { getLogger } from '../../logging/logger.ts';
import { dropMissingMulticamProxies } from '../../media/sweeps/missingProxies.ts';
import { writeFileAtomic } from '../../paths/writeFileAtomic.ts';
import { planPathOf, type RigFolders } from '../rigFolders.ts';
import { leadAnalysis, matchPlanToRig, planCameras } from './planMatching.ts';
import { parsePlanText } from './planMemo.ts';
import { footageChanged } from './rigFacts.ts';

type Fields = Record<string, unknown>;

const LONGEST_NUDGE_SEC = 5;
const FARTHEST_OFFSET_SEC = 600;

/**
 * Null for a file that can't be read as well as for text that isn't a JSON object. It reads
 * synchronously because both edits need the read and the write after it in one unbroken step.
 */
function readPlan(folder: string): Fields | null {
  try {
    return parsePlanText(readFileSync(planPathOf(folder), 'utf8'));
  } catch {
    return null;
  }
}

/** Null, with nothing written, when the page couldn't use the plan or the disk doesn't take it. */
function savePlan(folder: string, plan: Fields, rig: Rig): MulticamAnalysis | null {
  // The parsed analysis is the test and the answer, but the file gets `plan` itself, so the lead
  // paths put in for the page don't reach the disk.
  const analysis = leadAnalysis(parseMulticamAnalysis(plan), rig);
  try {
    if (analysis) writeFileAtomic(planPathOf(folder), JSON.stringify(plan));
    return analysis;
  } catch (error) {
    getLogger('engine').warn(`could not save a Multi-cam plan: ${errorText(error)}`);
    return null;
  }
}

/**
 * An empty record stands in for a missing span, so reading `start` or `end` gives undefined
 * instead of throwing.
 */
const spanOf = ({ masterSpan }: Fields): Fields => (isRec(masterSpan) ? masterSpan : {});

/**
 * Answers a moved copy and leaves `camera` alone. Without segments only the one offset moves; with
 * segments all of them move together, and the camera's own offset and coverage are worked out anew
 * from them.
 */
function nudged(camera: Fields, shiftSec: number, masterEnd: unknown): Fields | null {
  if (camera.segments === undefined) {
    const offsetSec = finiteOr0(camera.offsetSec);
    // A camera that really began further off would jump to the limit, minutes out of step.
    const farthest =
      Math.abs(offsetSec) > FARTHEST_OFFSET_SEC ? Number.POSITIVE_INFINITY : FARTHEST_OFFSET_SEC;
    // With the limit of 600, an offset of 598 nudged by 5 stops at 600. One that already stood at
    // 700 has no limit and becomes 705.
    return { ...camera, offsetSec: clamp(offsetSec + shiftSec, -farthest, farthest) };
  }
  // Coverage is reckoned against the end of the master span, so a camera with segments can't be
  // moved when that end isn't a number.
  if (!isSegmentList(camera.segments) || !isNum(masterEnd)) return null;
  const segments = camera.segments.map((segment) => ({
    ...segment,
    offsetSec: segment.offsetSec + shiftSec,
  }));
  return {
    ...camera,
    offsetSec: segments[0]!.offsetSec,
    segments,
    coverage: engineCoverage(segments, masterEnd),
  };
}

export function createPlanEdits(
  { existingRigWorkdir }: RigFolders,
  planRunLive: (folder: string) => boolean,
) {
  return {
    async nudgeOffset(rig: Rig, index: unknown, shiftSec: unknown): Promise<MulticamAnalysis | null> {
      const folder = await existingRigWorkdir(rig);
      // Nothing is awaited from here to the write, so no pass can start in between.
      if (!folder || planRunLive(folder)) return null;
      // The index comes from the page and counts cameras in the plan's order, not the rig's. A
      // shift of exactly 5 seconds either way still passes.
      if (!isIndex(index) || !isNum(shiftSec) || Math.abs(shiftSec) > LONGEST_NUDGE_SEC) return null;
      const plan = readPlan(folder);
      if (!plan || !matchPlanToRig(planCameras(plan), rig)) return null;
      // The match above bears out this cast: `planCameras` answers null unless the list holds only
      // records, and null never matches.
      const cameras = plan.cameras as Fields[];
      const camera = cameras[index];
      // An index past the end finds no camera. The camera that gives the master audio is refused
      // too.
      if (!camera || index === masterAudioIndex({ ...plan, cameras })) return null;
      const moved = nudged(camera, shiftSec, spanOf(plan).end);
      return dropMissingMulticamProxies(
        moved && savePlan(folder, { ...plan, cameras: cameras.with(index, moved) }, rig),
      );
    },

    async setAudioCamera(rig: Rig, lead: unknown): Promise<AudioCameraAnswer> {
      // This is a position in the rig, which may differ from the position in the plan.
      const chosen = isStr(lead) ? rigLeads(rig).indexOf(lead) : -1;
      if (chosen < 0) throw new Error('that camera is not in this rig');
      const folder = await existingRigWorkdir(rig);
      if (!folder) return { ok: false, reason: 'unreadable' };
      if (planRunLive(folder)) return { ok: false, reason: 'busy' };
      const plan = readPlan(folder);
      if (!plan) return { ok: false, reason: 'unreadable' };
      // Both stages must be exactly true, so a missing flag counts as unfinished work.
      if (!isRec(plan.stages) || plan.stages.transcribe !== true || plan.stages.arbitrate !== true)
        return { ok: false, reason: 'incomplete' };

      const signed = planCameras(plan) ?? [];
      // The match maps plan positions to rig positions, and `indexOf` turns that round. With a
      // match of [2, 0, 1] and rig camera 0 chosen, the plan's index is 1.
      const index = matchPlanToRig(signed, rig)?.indexOf(chosen) ?? -1;
      const { id, offsetSec } = index < 0 ? ({} as Fields) : (plan.cameras as Fields[])[index]!;
      // Only the chosen camera's files are looked at, so a change in another camera doesn't stand
      // in the way.
      if (!isStr(id) || !id || (await footageChanged([signed[index]!])))
        return { ok: false, reason: 'changed' };
      // An offset of -3 with a span that starts at 2 gives -1 and is refused; a start at 3 gives 0
      // and passes.
      if (finiteOr0(offsetSec) + finiteOr0(spanOf(plan).start) < 0) return { ok: false, reason: 'coverage' };
      // Asked a second time because a run may have claimed the folder during the wait for the
      // footage check.
      if (planRunLive(folder)) return { ok: false, reason: 'busy' };

      // Read again: a nudge may have been saved while the footage was looked at.
      const analysis = savePlan(folder, { ...readPlan(folder), masterAudioCamera: id }, rig);
      return analysis
        ? { ok: true, analysis: await dropMissingMulticamProxies(analysis) }
        : { ok: false, reason: 'unreadable' };
    },
  };
}
