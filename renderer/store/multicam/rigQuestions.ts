import { lumvex } from '../../../bridge/client.ts';
import { hasEdits } from '../../../shared/cuts/wordEdits.ts';
import { bounded } from '../../../shared/general/bounded.ts';
import { hasMediaExt } from '../../../shared/media/extensions.ts';
import { isAnalysisComplete } from '../../../shared/multicam/cameras.ts';
import { basename } from '../../lib/format/basename.ts';
import { hasMix } from '../../lib/multicam/mix/mix.ts';
import {
  addFilesToCamera,
  appendCameras,
  type CameraRig,
  removeFileFromCamera,
  withoutCamera,
} from '../../lib/multicam/rig/cameraRig.ts';
import { type EditCost, fileEditNote, removeNote } from '../../lib/multicam/rig/editNotes.ts';
import { transcriptOnDisk } from '../../lib/multicam/runs/askHost.ts';
import { confirmAction } from '../shell/useConfirm.ts';
import { isOccupied, soundChoice } from './multicamState.ts';
import { useMulticam } from './useMulticam.ts';

// Every change of the rig that throws work away asks first, and says what it costs. Each answers the rig's refusal,
// or null. A camera is named by its lead file: its index may change while the question is open.

/** The longest wait to learn whether the changed rig would be free, before the question is worded without it. */
const REMOVE_CHECK_MS = 3000;

const store = useMulticam.getState;
const indexOf = (lead: string): number => store().cameras.indexOf(lead);

/** What goes with the cameras' indices, and with the times of camera 1. A project's mix may still wait for its analysis. */
function losses(movesTimes: boolean): Pick<EditCost, 'hasMix' | 'hasWords'> {
  const { heldMix, recording } = store();
  const mix = heldMix ?? store();
  return {
    hasMix: hasMix(mix) || !!recording?.switches.length,
    hasWords: movesTimes && hasEdits(mix.wordEdits),
  };
}

async function costOf(after: CameraRig, changed: number): Promise<EditCost> {
  const freeNow = isAnalysisComplete(store().analysis);
  const transcript = freeNow ? await bounded(transcriptOnDisk(after), REMOVE_CHECK_MS, null) : null;
  return { freeNow, freeAfter: transcript && transcript === 'yes', ...losses(changed === 0) };
}

const ask = (
  title: string,
  body: string | undefined,
  confirmLabel: string,
  cancelLabel?: string,
): Promise<boolean> =>
  confirmAction({
    title,
    confirmLabel,
    ...(cancelLabel && { cancelLabel }),
    ...(body && { body, danger: true }),
  });

/** True when there are no cameras, or the user gives them up. `why` tells first what asks for it. */
export async function mayReplaceCameras(why = ''): Promise<boolean> {
  const { cameras, analysis } = store();
  const body = analysis
    ? "This session's cut, and any switches you made by hand, are thrown away and worked out again from the new footage."
    : 'The cameras you have dropped in are replaced.';
  const run = isOccupied(store()) ? ' What is running now stops, and its tokens are handed back.' : '';
  return (
    cameras.length === 0 ||
    confirmAction({
      title: 'Replace every camera?',
      body: why + body + run,
      confirmLabel: 'Replace them',
      danger: !!analysis || run !== '',
    })
  );
}

export async function askToReplaceCameras(): Promise<null> {
  if (!(await mayReplaceCameras())) return null;
  const paths = await lumvex().pickVideos();
  if (paths.length > 0) store().setCameras(paths);
  return null;
}

/** The pickers offer only videos, but anything can be dropped. */
const videosAmong = (dropped: readonly string[]): string[] => dropped.filter(hasMediaExt);

/** On the empty screen there is nothing to ask about. */
export function takeFirstCameras(dropped: readonly string[]): string | null {
  const { paths, error } = appendCameras([], videosAmong(dropped));
  if (!error) store().setCameras(paths);
  return error ?? null;
}

/** `onAsking` runs once the cost is known and the question opens. */
export async function askToRemoveCamera(lead: string, onAsking: () => void): Promise<string | null> {
  const { cameras, extraFiles } = store();
  const name = `camera ${indexOf(lead) + 1}`;
  const after = {
    cameras: cameras.filter((other) => other !== lead),
    extraFiles: withoutCamera(extraFiles, lead),
  };
  const cost = await costOf(after, indexOf(lead));
  onAsking();
  return (await ask(`Remove ${name}?`, removeNote(cost), `Remove ${name}`))
    ? store().removeCamera(indexOf(lead))
    : null;
}

export async function askToAddFiles(lead: string, dropped: readonly string[]): Promise<string | null> {
  const paths = videosAmong(dropped);
  const after = addFilesToCamera(store(), indexOf(lead), paths);
  if (after.error) return after.error;
  const cost = await costOf(after, indexOf(lead));
  const isOpen = cost.freeNow && cost.freeAfter === null;
  const body =
    fileEditNote(cost) ??
    (isOpen ? 'The cut on screen is thrown away, and the cameras may have to be analysed again.' : undefined);
  if (body && !(await ask(`Add to camera ${indexOf(lead) + 1}?`, body, 'Add files'))) return null;
  return store().addCameraFiles(indexOf(lead), paths);
}

export async function askToRemoveFile(lead: string, path: string): Promise<string | null> {
  const after = removeFileFromCamera(store(), indexOf(lead), path);
  const cost = after.error ? null : await costOf(after, indexOf(lead));
  const body = cost ? fileEditNote(cost) : undefined;
  if (!(await ask(`Remove ${basename(path)}?`, body, 'Remove file'))) return null;
  return store().removeCameraFile(indexOf(lead), path);
}

/** Another camera makes another rig, whose analysis is charged unless one was saved for it. */
export async function askToAddCameras(dropped: readonly string[]): Promise<string | null> {
  const paths = videosAmong(dropped);
  const { cameras, extraFiles } = store();
  const after = appendCameras(cameras, paths, Object.values(extraFiles).flat());
  if (after.error) return after.error;
  // Switches and trims stay when a camera is added.
  const cost = await costOf({ cameras: after.paths, extraFiles }, cameras.length);
  const body = fileEditNote({ ...cost, hasMix: false });
  const title = after.added === 1 ? 'Add this camera?' : 'Add these cameras?';
  // The usual "Keep it" would read as keeping the new camera.
  if (body && !(await ask(title, body, 'Add', 'Cancel'))) return null;
  return store().addCameras(paths);
}

/** Without an analysis the sound camera comes first, and what was made in the times of the one before it goes. */
export async function askForSoundCamera(lead: string): Promise<void> {
  const isMoved = soundChoice(store()) === 'reorder' && indexOf(lead) > 0;
  const body = isMoved && fileEditNote({ freeNow: false, freeAfter: null, ...losses(true) });
  const name = `camera ${indexOf(lead) + 1}`;
  if (!body || (await ask(`Use ${name}'s sound?`, body, 'Use its sound', 'Cancel')))
    await store().setSoundCamera(indexOf(lead));
}
