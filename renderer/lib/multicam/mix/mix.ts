import { isWordEdits } from '../../../../shared/cuts/isWordEdits.ts';
import { hasEdits } from '../../../../shared/cuts/wordEdits.ts';
import { isNum, isRec, isStr } from '../../../../shared/general/typeGuards.ts';
import { EMPTY_EDITS, type WordEdits } from '../../../../shared/records/words.ts';
import { emptyHistory } from '../../undo/history.ts';
import { isCameraIndex } from '../rig/storedRig.ts';
import type { CameraSwitch, OverrideSpan } from './overrides.ts';

/** What one undo step of the mix restores. A trim of null is the start or the end of the recording. */
export interface MixSnapshot {
  overrides: readonly OverrideSpan[];
  trimStart: number | null;
  trimEnd: number | null;
}

/** Everything the user did to the automatic cut, as a project file carries it. */
export interface MulticamMix extends MixSnapshot {
  wordEdits: WordEdits;
}

export const NO_MIX: MulticamMix = { overrides: [], trimStart: null, trimEnd: null, wordEdits: EMPTY_EDITS };

export const EMPTY_HISTORY = emptyHistory<MixSnapshot>();
export const NO_WORD_HISTORY = emptyHistory<{ wordEdits: WordEdits }>();

/** Whether there are hand-made switches or a trim. */
export const hasMix = ({ overrides, trimStart, trimEnd }: MixSnapshot): boolean =>
  overrides.length > 0 || trimStart !== null || trimEnd !== null;

export const mixHasContent = (mix: MulticamMix): boolean => hasMix(mix) || hasEdits(mix.wordEdits);

function cleanSpan(raw: unknown, cameraCount: number): OverrideSpan[] {
  const isSwitch = (value: unknown): value is CameraSwitch =>
    isRec(value) && isNum(value.at) && isCameraIndex(value.camera, cameraCount);
  if (!isRec(raw)) return [];
  const { id, start, end, switches } = raw;
  if (!isNum(start) || !isNum(end) || !Array.isArray(switches) || !switches.every(isSwitch)) return [];
  return [
    { id: isStr(id) ? id : '', start, end, switches: switches.map(({ at, camera }) => ({ at, camera })) },
  ];
}

/** The usable part of a mix from a project file. */
export function cleanMix(value: unknown, cameraCount: number): MulticamMix {
  const raw = isRec(value) ? value : {};
  const timeOf = (time: unknown) => (isNum(time) && time >= 0 ? time : null);
  const [trimStart, trimEnd] = [timeOf(raw.trimStart), timeOf(raw.trimEnd)];
  const isBackwards = trimStart !== null && trimEnd !== null && trimEnd <= trimStart;
  return {
    overrides: Array.isArray(raw.overrides)
      ? raw.overrides.flatMap((span) => cleanSpan(span, cameraCount))
      : [],
    trimStart: isBackwards ? null : trimStart,
    trimEnd: isBackwards ? null : trimEnd,
    wordEdits: isWordEdits(raw.wordEdits) ? raw.wordEdits : EMPTY_EDITS,
  };
}
