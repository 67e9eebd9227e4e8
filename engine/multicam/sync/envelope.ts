import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { signatureMatchesFootage } from '../../../shared/multicam/footage.ts';
import { envelopeName } from '../../../shared/multicam/workFiles.ts';
import type { PlacedFile } from '../placement.ts';
import { footageFacts, replaceFile } from '../shootPlan.ts';

/** A file's loudness, `ENVELOPE_RATE` steps a second, in units of `DB_PER_UNIT`; 0 is digital silence. */
export type Envelope = Uint8Array;

export const ENVELOPE_RATE = 100;
export const DB_PER_UNIT = 0.5;

/** The level of the loud moments, which is that of the talk. */
export function talkLevelDb(envelopes: readonly Envelope[]): number {
  const counts = new Float64Array(256);
  for (const envelope of envelopes) for (const level of envelope) counts[level]!++;
  let louder = counts.subarray(1).reduce((sum, count) => sum + count, 0) / 10;
  let level = 255;
  for (; level > 0 && (counts[level] === 0 || louder > counts[level]!); level--) louder -= counts[level]!;
  return level * DB_PER_UNIT;
}

const pathOf = (folder: string, { camera, segment }: PlacedFile): string =>
  join(folder, envelopeName(camera, segment));

/** Stored as the footage's signature on one line, then the levels. */
export const saveEnvelope = (
  folder: string,
  file: PlacedFile,
  { signature, envelope }: { signature: string; envelope: Envelope },
  signal: AbortSignal,
): Promise<void> =>
  replaceFile(pathOf(folder, file), Buffer.concat([Buffer.from(`${signature}\n`), envelope]), signal);

/** Null when there is none of this very footage. */
export async function loadEnvelope(folder: string, file: PlacedFile): Promise<Envelope | null> {
  const bytes = await readFile(pathOf(folder, file)).catch(() => Buffer.alloc(0));
  const lineEnd = bytes.indexOf('\n');
  const isOfFile = signatureMatchesFootage(bytes.toString('utf8', 0, lineEnd), await footageFacts(file.path));
  return isOfFile ? bytes.subarray(lineEnd + 1) : null;
}
