import { lumvex } from '../../../bridge/client.ts';
import { displayDims } from './playback.ts';

/** A file's picture size as it is shown; undefined when it can't be read. */
export async function probeDims(path: string): Promise<{ width: number; height: number } | undefined> {
  const facts = await lumvex()
    .clipsProbeStream(path)
    .catch(() => null);
  return (facts && displayDims(facts)) ?? undefined;
}
