import { isNum, isRec } from '../general/typeGuards.ts';

/** What a stat tells of a camera's file. */
export interface FootageFacts {
  name: string;
  size: number;
  mtimeMs: number;
}

/** By path; a file that can't be read has no entry. */
export type RigFacts = ReadonlyMap<string, FootageFacts>;

interface SignedFile {
  path: string;
  signature?: string;
}

/** The part of a plan's camera that tells which footage it was made from. */
export interface PlanCamera extends SignedFile {
  segments?: SignedFile[];
}

const SIGNATURE_MTIME_TOLERANCE_MS = 1;
const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;

export const footageSignature = ({ mtimeMs, name, size }: FootageFacts): string =>
  JSON.stringify({ mtime: mtimeMs / 1000, name, size });

function readSignature(signature: string): Record<string, unknown> {
  try {
    const fields: unknown = JSON.parse(signature);
    return isRec(fields) ? fields : {};
  } catch {
    return {};
  }
}

export function signedSize(signature: string): number | null {
  const { size } = readSignature(signature);
  return isNum(size) ? size : null;
}

/** Camera cards store local time, so a change of time zone moves their files by whole hours. */
function isSameTime(aMs: number, bMs: number): boolean {
  const apart = Math.abs(aMs - bMs);
  const offTheHour = Math.abs(apart - Math.round(apart / HOUR_MS) * HOUR_MS);
  return apart <= DAY_MS + SIGNATURE_MTIME_TOLERANCE_MS && offTheHour <= SIGNATURE_MTIME_TOLERANCE_MS;
}

export function signatureMatchesFootage(signature: string, facts: FootageFacts | null | undefined): boolean {
  const { name, size, mtime } = readSignature(signature);
  return (
    !!facts &&
    name === facts.name &&
    size === facts.size &&
    isNum(mtime) &&
    isSameTime(mtime * 1000, facts.mtimeMs)
  );
}

/** `missing` says how a signed file counts that isn't there. */
export const planFootageChanged = (
  cameras: readonly PlanCamera[],
  facts: RigFacts,
  missing: 'changed' | 'ignored',
): boolean =>
  cameras
    .flatMap((camera): SignedFile[] => (camera.segments?.length ? camera.segments : [camera]))
    .some(({ path, signature }) => {
      if (!signature) return false;
      return facts.has(path) ? !signatureMatchesFootage(signature, facts.get(path)) : missing === 'changed';
    });
