import { mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import type { ShootPlan } from '../../../engine/multicam/shootPlan.ts';
import { createRigFolders, planPathOf } from '../../../main/multicam/rigFolders.ts';
import { footageSignature } from '../../../shared/multicam/footage.ts';
import { envelopeName } from '../../../shared/multicam/workFiles.ts';

const SAMPLES = {
  scores: [0.5],
  windows: [[1, 3] as [number, number]],
  faceStats: [1, 0.4, 20] as [number, number, number],
};

/** A fast cut of twenty seconds: camera 0 is the wide one, and the others' files lie one after the other. */
export function planOf(rig: readonly string[][], sign = (_path: string) => 'signed'): ShootPlan {
  const isSegmented = rig.some((files) => files.length > 1);
  return {
    cameras: rig.map((files, index) => {
      const segments = files.map((path, at) => ({
        ...{ path, offsetSec: index - 12 * at, durationSec: 10, driftPpm: 50, syncConfidence: 0.9 },
        ...{ placedBy: 'audio' as const, signature: sign(path) },
      }));
      const { placedBy, ...first } = segments[0]!;
      return {
        id: `cam${index}`,
        role: index ? 'closeup' : 'wide',
        proxyPath: null,
        ...first,
        ...(isSegmented && { segments }),
      };
    }),
    masterAudioCamera: 'cam0',
    masterSpan: { start: 0, end: 20 },
    shots: [
      { start: 0, end: 10, camera: 0, reason: 'auto' },
      { start: 10, end: 20, camera: 1, reason: 'auto' },
    ],
    words: [{ text: 'Hello', start: 1, end: 2 }],
    stages: { transcribe: true, activity: true, arbitrate: true },
    sampled: { version: 1, wide: 0, cameras: Object.fromEntries(rig.map((_, index) => [index, SAMPLES])) },
    autoWide: 0,
    ...(isSegmented && { sessions: [{ start: 0, end: 20 }] }),
  };
}

/** Stand-ins for a rig's files below `folder`, each holding its own name. */
export const footageIn = (folder: string, names: readonly string[][]): string[][] =>
  names.map((files) =>
    files.map((name) => {
      mkdirSync(folder, { recursive: true });
      writeFileSync(join(folder, name), name);
      return join(folder, name);
    }),
  );

export const signatureOf = (path: string): string =>
  footageSignature({ ...statSync(path), name: basename(path) });

/** Leaves a rig's work folder as a finished analysis does. */
export function saveShoot(rig: string[][], userData: string, change: Partial<ShootPlan> = {}) {
  const path = planPathOf(createRigFolders(userData).rigWorkdir(rig));
  const folder = dirname(path);
  mkdirSync(folder, { recursive: true });
  const plan = { ...planOf(rig, signatureOf), ...change };
  writeFileSync(path, JSON.stringify(plan));
  for (const [camera, files] of rig.entries())
    for (const segment of files.keys()) writeFileSync(join(folder, envelopeName(camera, segment)), '');
  return { folder, path, read: (): ShootPlan => JSON.parse(readFileSync(path, 'utf8')) };
}
