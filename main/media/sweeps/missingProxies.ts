/*
 * Clears proxy paths in records once the named file is gone. A record with nothing to clear comes
 * back as the same object, a changed one as a copy.
 */
import { access } from 'node:fs/promises';
import type { ClipsProject } from '../../../shared/records/clipsProject.ts';
import type { MulticamAnalysis } from '../../../shared/records/multicam.ts';

const isThere = (path: string): Promise<boolean> =>
  access(path).then(
    () => true,
    () => false,
  );

/** A sweep may have removed the proxy that a record names. */
export async function dropMissingProxy<Record extends ClipsProject | null>(record: Record): Promise<Record> {
  if (!record?.proxyPath || (await isThere(record.proxyPath))) return record;
  return { ...record, proxyPath: null };
}

export async function dropMissingMulticamProxies<Analysis extends MulticamAnalysis | null>(
  analysis: Analysis,
): Promise<Analysis> {
  if (!analysis) return analysis;
  // A camera that names no proxy counts as present, so that null paths alone never reset the proxy
  // stage.
  const present = await Promise.all(
    analysis.cameras.map(({ proxyPath }) => !proxyPath || isThere(proxyPath)),
  );
  if (present.every(Boolean)) return analysis;
  return {
    ...analysis,
    cameras: analysis.cameras.map((camera, index) =>
      present[index] ? camera : { ...camera, proxyPath: null },
    ),
    stages: { ...analysis.stages, proxy: false },
  };
}
