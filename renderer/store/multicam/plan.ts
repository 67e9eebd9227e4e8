/*
 * Keeps the plan, the camera order and the chosen sound in step with each other. Plans from the
 * disk and from the host land through setAnalysis, which takes over the plan's camera order,
 * carries the manual mix to the new shots and settles the status in one update. hearCamera and
 * restoreAnalysis wait for the host, so they compare the rig with the one they started from before
 * they write. The context's memory holds what the state doesn't: the shots that the mix was made
 * on, and the probes under way.
 */
import { lumvex } from '../../../bridge/client.ts';
import { isAnalysisComplete } from '../../../shared/multicam/cameras.ts';
import { MULTICAM_MIN_CAMERAS } from '../../../shared/multicam/limits.ts';
import { isPermutation } from '../../../shared/multicam/rig.ts';
import type { MulticamAnalysis } from '../../../shared/records/multicam.ts';
import { controlsFromCut, shownKeyFor } from '../../lib/multicam/cutSettings.ts';
import { log } from '../../lib/multicam/log.ts';
import { carryMix } from '../../lib/multicam/mix/carryMix.ts';
import { mixHasContent } from '../../lib/multicam/mix/mix.ts';
import { soundCovers, soundIndex, soundRefusalText } from '../../lib/multicam/rig/cameraChecks.ts';
import { sameRig } from '../../lib/multicam/rig/cameraRig.ts';
import { permuteRig } from '../../lib/multicam/rig/permuteRig.ts';
import { bridgeRig, probeSeconds, readAnalysis } from '../../lib/multicam/runs/askHost.ts';
import { noteChange } from '../../lib/undo/undoRouter.ts';
import { sanitizeWords } from '../../lib/words/sanitizeWords.ts';
import { showToast } from '../shell/toast.ts';
import type { Context } from './context.ts';
import { keepRecorded, landMix } from './mixEdits.ts';
import { MASTER_STALE, type MulticamState, NO_PLAN, restingStatus, runOwnsStatus } from './multicamState.ts';

const MIX_LEFT_OUT_BY_ORDER =
  "This project's manual cuts, trim and word edits were left out: another camera now starts the video, and they were made from the first one.";

const leadsOf = ({ cameras }: MulticamAnalysis): string[] => cameras.map(({ path }) => path);

/**
 * True for [a, b] against [b, a], but not against [a, b] or [a, c].
 */
export const isOtherOrder = (cameras: readonly string[], order: readonly string[]): boolean =>
  isPermutation(cameras, order) && !sameRig(cameras, order);

/** The changes for another camera order. Tells the user when a project's mix can't follow. */
function reordered(state: MulticamState, order: readonly string[]): Partial<MulticamState> {
  // Only a new first camera counts: swapping cameras 2 and 3 gives no warning. A held mix without
  // content is logged but not announced.
  if (state.heldMix && order[0] !== state.cameras[0]) {
    log.warn("a project's held mix was dropped: camera 1 changed");
    if (mixHasContent(state.heldMix)) showToast(MIX_LEFT_OUT_BY_ORDER, { tone: 'warn' });
  }
  return permuteRig(state, order);
}

export function reorderRig({ get, set }: Context, order: readonly string[]): void {
  const state = get();
  // An order that adds or loses a camera is turned away here too.
  if (!isOtherOrder(state.cameras, order)) return;
  // A plan that already has the new order stays on screen. Any other goes, together with the
  // master and the cut key, while a status that belongs to a run is left for the run to change.
  const isStale = !!state.analysis && !sameRig(leadsOf(state.analysis), order);
  set({
    ...reordered(state, order),
    notice: null,
    ...(isStale && { ...NO_PLAN, status: runOwnsStatus(state) ? state.status : 'idle' }),
  });
  noteChange();
}

async function probeCameraDurations({ get, set, memory: { inFlightProbes } }: Context): Promise<void> {
  const { analysis, cameraDurations } = get();
  const paths = (analysis ? leadsOf(analysis) : []).filter(
    (path) => !cameraDurations[path] && !inFlightProbes.has(path),
  );
  // Marked before the wait, so that a second call in the meantime doesn't probe the same files.
  for (const path of paths) inFlightProbes.add(path);
  const probed = await Promise.all(paths.map(async (path) => [path, await probeSeconds(path)] as const));
  for (const path of paths) inFlightProbes.delete(path);
  // A length of 0 isn't stored, so a later call tries that file again. The state is read afresh
  // for the merge, which keeps lengths that other probes stored during the wait.
  const known = probed.filter(([, seconds]) => seconds > 0);
  if (known.length > 0) set({ cameraDurations: { ...get().cameraDurations, ...Object.fromEntries(known) } });
}

/** Puts a plan on screen. Word edits stay: their keys are time and text. */
export function setAnalysis(
  context: Context,
  plan: MulticamAnalysis | null,
  { fromDisk = false } = {},
): void {
  // Runs before the state is read, so everything below sees what it stored.
  if (isAnalysisComplete(plan)) keepRecorded(context);
  const state = context.get();
  const analysis = plan && { ...plan, words: sanitizeWords(plan.words, 'multicam:analysis') };
  // The plan's order wins over the store's: with [a, b] in the store and a plan made for [b, a],
  // the rig becomes [b, a].
  const order = analysis && isOtherOrder(state.cameras, leadsOf(analysis)) ? leadsOf(analysis) : null;
  const adopted = {
    ...(order && reordered(state, order)),
    ...(analysis && fromDisk && controlsFromCut(analysis)),
  };
  // The state as it will be after the update. The mix and the cut key must be worked out for the
  // coming order and controls, not for the present ones.
  const next = { ...state, ...adopted };
  const { memory } = context;
  const isCut = isAnalysisComplete(analysis);
  // Needs the shots of the last complete plan, so it must come before the line that replaces them.
  // The first complete plan has nothing to carry from, and the resulting false spreads as nothing.
  const mix = isCut && memory.mixedShots.length > 0 && carryMix(next, memory.mixedShots, analysis!.shots);
  // An incomplete plan or null leaves the old shots in memory, so the mix can still be carried
  // when the next complete plan lands.
  if (isCut) memory.mixedShots = analysis!.shots;
  // Later entries win, so what landMix gives for a held mix replaces the carried one.
  context.set({
    ...MASTER_STALE,
    ...adopted,
    ...mix,
    analysis,
    // A cut uses no roles. Left as they are, a project would save them and warn of them at every opening.
    ...(analysis?.cut && { interviewRoles: next.cameras.map(() => 'none' as const) }),
    shownCutKey: analysis && shownKeyFor(analysis, next, fromDisk),
    restyleDeclined: null,
    status: runOwnsStatus(state) ? state.status : restingStatus(analysis),
    livePunch: next.recording ? next.livePunch : null,
    selectedAt: null,
    ...(next.heldMix && isAnalysisComplete(analysis) && landMix(next.heldMix)),
  });
  if (order) noteChange();
  void probeCameraDurations(context);
}

/** Has the host take the episode's sound from another camera of the plan on screen. */
export async function hearCamera(context: Context, lead: string): Promise<void> {
  const before = context.get();
  // A thrown error becomes an ordinary refusal and ends in the same toast.
  const answer = await lumvex()
    .multicamSetAudioCamera(bridgeRig(before), lead)
    .catch(() => ({ ok: false, reason: 'unreadable' }) as const);
  const { cameras, extraFiles, analysis } = context.get();
  // An answer for a rig that has since been replaced is dropped without a toast.
  if (cameras !== before.cameras || extraFiles !== before.extraFiles || !analysis) return;
  if (answer.ok) {
    context.set({ chosenSound: lead });
    setAnalysis(context, answer.analysis);
  } else showToast(soundRefusalText(answer.reason), { tone: 'warn' });
}

/** Follows every plan that lands: a new one takes camera 1's sound, whatever the user had chosen. */
export async function keepSound(context: Context): Promise<void> {
  const { cameras, chosenSound, cameraDurations, analysis } = context.get();
  if (!analysis || !isAnalysisComplete(analysis) || chosenSound === null) return;
  // A choice that has left the rig gives -1, which finds no camera, and the check below ends the
  // call.
  const index = cameras.indexOf(chosenSound);
  const camera = analysis.cameras[index];
  if (!camera || index === soundIndex(analysis)) return;
  if (soundCovers(camera, analysis.masterSpan, cameraDurations[camera.path] ?? 0))
    await hearCamera(context, chosenSound);
}

/** Shows the saved plan of the rig, if there is one; never while a run writes that file. */
export async function restoreAnalysis(context: Context): Promise<void> {
  const rig = context.get();
  // Asked before and after the read, because a run can start or the rig can change while the file
  // is being read.
  const isWanted = () => {
    const { cameras, extraFiles, analysis, runId, status } = context.get();
    const isSameRig = cameras === rig.cameras && extraFiles === rig.extraFiles;
    const isResting = status === 'idle' || status === 'error';
    return isSameRig && cameras.length >= MULTICAM_MIN_CAMERAS && !analysis && !runId && isResting;
  };
  if (!isWanted()) return;
  const plan = await readAnalysis(rig);
  if (!plan || !isWanted()) return;
  setAnalysis(context, plan, { fromDisk: true });
  await keepSound(context);
}
