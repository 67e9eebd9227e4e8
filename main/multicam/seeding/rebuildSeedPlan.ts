import { isListOf, isNum, isRec, isStr } from '../../../shared/general/typeGuards.ts';
import { footageSignature, type RigFacts, signedSize } from '../../../shared/multicam/footage.ts';
import { finiteOr0 } from '../../../shared/multicam/planFields.ts';
import { isOneFileRig, isPermutation, rigFiles, rigLeads } from '../../../shared/multicam/rig.ts';
import { PLACED_BY, type Rig } from '../../../shared/records/multicam.ts';
import { fileName } from '../../start/launchArguments.ts';

type Fields = Record<string, unknown>;

const pathOf = ({ path }: Fields): string => (isStr(path) ? path : '');

/** For each saved path the camera's file that it is now: itself, else the only one of its name. */
function matchSavedFiles(saved: readonly string[], files: readonly string[], rig: Rig): string[] | null {
  if (saved.length !== files.length) return null;
  const moved = files.filter((file) => !saved.includes(file));
  const matched = saved.map((path) => {
    if (rigFiles(rig).includes(path)) return path;
    const namesakes = moved.filter((file) => fileName(file) === fileName(path));
    return namesakes.length === 1 ? namesakes[0]! : '';
  });
  return isPermutation(files, matched) ? matched : null;
}

/** The offsets and shots of one camera would be given to another. */
function heldInAnotherOrder(saved: readonly string[], leads: readonly string[]): boolean {
  const isShuffled = (a: readonly string[], b: readonly string[]) =>
    isPermutation(a, b) && a.some((entry, index) => entry !== b[index]);
  return isShuffled(saved, leads) || isShuffled(saved.map(fileName), leads.map(fileName));
}

/** A saved file's place in time, signed for the file that it is now. Copying changes a file's time, but not its size. */
function rebuildFile(saved: Fields, path: string, facts: RigFacts) {
  const now = facts.get(path);
  const { signature, offsetSec, syncConfidence, durationSec, driftPpm } = saved;
  if (!now || (isStr(signature) && signature && (now.size === 0 || signedSize(signature) !== now.size)))
    return null;
  return {
    path,
    offsetSec: finiteOr0(offsetSec),
    syncConfidence: finiteOr0(syncConfidence),
    // Without these two the render would let the cameras drift apart again.
    ...(isNum(durationSec) && { durationSec }),
    ...(isNum(driftPpm) && { driftPpm }),
    signature: footageSignature(now),
  };
}

function rebuildCamera(
  saved: Fields,
  index: number,
  rig: Rig,
  facts: RigFacts,
  byPosition: boolean,
): Fields | null {
  const isSegmented = Array.isArray(saved.segments) && saved.segments.length > 0;
  const parts = isSegmented ? saved.segments : [saved];
  if (!isListOf(parts, isRec)) return null;
  const paths = byPosition ? rig[index]! : matchSavedFiles(parts.map(pathOf), rig[index]!, rig);
  const files = paths?.map((path, at) => rebuildFile(parts[at]!, path, facts));
  if (!files?.every((file) => file !== null)) return null;
  const camera = { id: `cam${index}`, role: saved.role === 'wide' ? 'wide' : 'closeup', proxyPath: null };
  if (!isSegmented) return { ...camera, ...files[0] };
  const { path, offsetSec, signature } = files[0]!;
  return {
    ...{ ...camera, path, offsetSec, signature },
    syncConfidence: Math.min(...files.map(({ syncConfidence }) => syncConfidence)),
    segments: files.map((file, at) => ({
      ...file,
      placedBy: PLACED_BY.find((word) => word === parts[at]!.placedBy) ?? 'audio',
    })),
    ...(Array.isArray(saved.coverage) && { coverage: saved.coverage }),
  };
}

/** The plan from a project file, for the rig's files as they lie on this machine. */
export function rebuildSeedPlanForRig(held: Fields, rig: Rig, facts: RigFacts): Fields | 'mismatch' {
  const saved = held.cameras;
  if (!isListOf(saved, isRec) || saved.length !== rig.length) return 'mismatch';
  // Cameras of one file each are matched by their place, so they may also have been renamed.
  const byPosition = isOneFileRig(rig) && !saved.some(({ segments }) => Array.isArray(segments));
  if (byPosition && heldInAnotherOrder(saved.map(pathOf), rigLeads(rig))) return 'mismatch';
  const cameras = saved.map((camera, index) => rebuildCamera(camera, index, rig, facts, byPosition));
  if (cameras.includes(null)) return 'mismatch';
  const sound = saved.findIndex(
    ({ id }) => id !== undefined && String(id) === String(held.masterAudioCamera),
  );
  return {
    ...held,
    cameras,
    masterAudioCamera: `cam${Math.max(0, sound)}`,
    ...(!isOneFileRig(rig) && { stages: { ...(isRec(held.stages) && held.stages), proxy: false } }),
  };
}
