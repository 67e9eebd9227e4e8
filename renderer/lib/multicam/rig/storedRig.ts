/*
 * Keeps the camera rig in localStorage and checks it when it is read back. Loading parses the JSON
 * and hands it to parseRig, which refuses a bad camera list but replaces a bad style field with
 * its default. pickRig narrows a wider state object to the stored fields; saving writes the rig
 * exactly as it is handed over, so narrowing has to come first.
 */
import { isRec, isStrArr } from '../../../../shared/general/typeGuards.ts';
import { defaultRoles } from '../../../../shared/looks/interviewRoles.ts';
import { type ExtraFiles, NO_EXTRA } from '../../../../shared/multicam/rig.ts';
import {
  type CutPace,
  PACES,
  WIDE_FREQUENCIES,
  type WideFrequency,
} from '../../../../shared/records/multicam.ts';
import { cleanExtra } from './cameraRig.ts';

const KEY = 'lumvex.multicam.rig.v1';

/** The cameras and their cut style, remembered from one start of the program to the next. */
interface StoredRig {
  cameras: readonly string[];
  cutPace: CutPace;
  wideFrequency: WideFrequency;
  reactions: boolean;
  slowZoom: boolean;
  /**
   * An index into `cameras`, null when no camera is the wide one.
   */
  wideIndex: number | null;
  /** Absent when every camera has one file. */
  extraFiles?: ExtraFiles;
}

/**
 * extraFiles is left out because rigChanged has to treat an absent map like NO_EXTRA.
 */
const FIELDS = ['cameras', 'cutPace', 'wideFrequency', 'reactions', 'slowZoom', 'wideIndex'] as const;

/**
 * With two cameras 0 and 1 pass; 2, -1, 0.5 and NaN don't.
 */
export const isCameraIndex = (value: unknown, cameraCount: number): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 && value < cameraCount;

export function pickRig(state: StoredRig): StoredRig {
  const { cameras, cutPace, wideFrequency, reactions, slowZoom, wideIndex, extraFiles = NO_EXTRA } = state;
  const rig = { cameras, cutPace, wideFrequency, reactions, slowZoom, wideIndex };
  // An empty map is dropped, so that a rig without extra files has one form only.
  return Object.keys(extraFiles).length > 0 ? { ...rig, extraFiles } : rig;
}

export function parseRig(raw: unknown): StoredRig | null {
  if (!isRec(raw) || !isStrArr(raw.cameras)) return null;
  const { cameras } = raw;
  // A path names its camera and is the key in extraFiles, so an empty or repeated one can't be
  // repaired by a default.
  if (cameras.length === 0 || cameras.includes('') || new Set(cameras).size < cameras.length) return null;
  return pickRig({
    cameras,
    cutPace: PACES.find((pace) => pace === raw.cutPace) ?? 'normal',
    wideFrequency: WIDE_FREQUENCIES.find((frequency) => frequency === raw.wideFrequency) ?? 'normal',
    reactions: raw.reactions === true,
    slowZoom: raw.slowZoom === true,
    wideIndex: isCameraIndex(raw.wideIndex, cameras.length) ? raw.wideIndex : null,
    extraFiles: cleanExtra(cameras, raw.extraFiles),
  });
}

/**
 * Lists and maps are compared by identity: an equal camera list in a new array counts as a change.
 */
export const rigChanged = (a: StoredRig, b: StoredRig): boolean =>
  FIELDS.some((field) => a[field] !== b[field]) || (a.extraFiles ?? NO_EXTRA) !== (b.extraFiles ?? NO_EXTRA);

/** The store's fields for a remembered rig. */
export const rigState = (rig: StoredRig) => ({ ...rig, interviewRoles: defaultRoles(rig.cameras.length) });

export function loadRig(): StoredRig | null {
  try {
    // A key that was never written reads as JSON null and ends as no rig.
    return parseRig(JSON.parse(localStorage.getItem(KEY) ?? 'null'));
  } catch {
    // Broken JSON and storage that can't be read both count as no remembered rig.
    return null;
  }
}

function store(rig: StoredRig | null): void {
  try {
    if (rig) localStorage.setItem(KEY, JSON.stringify(rig));
    else localStorage.removeItem(KEY);
  } catch {
    // Storage is full or turned off: the rig holds until the page loads again.
  }
}

export const saveRig = (rig: StoredRig): void => store(rig);
export const clearRig = (): void => store(null);
