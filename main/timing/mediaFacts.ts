/*
 * Collects what can be told of a source file from its path, its size on disk and values the caller
 * already has. Each helper gives undefined for what it can't tell, so a missing file costs only
 * its size and not the other facts.
 */
import { statSync } from 'node:fs';
import { omitUndefined } from '../../shared/general/omitUndefined.ts';

export interface MediaFacts {
  sourceBytes?: number;
  container?: string;
  volume?: 'external' | 'internal';
  processedSec?: number;
  sourceSec?: number;
  vcodec?: string;
  width?: number;
  height?: number;
  fps?: number;
}

/** What the stream probes already know of a file. */
export interface KnownStream {
  vcodec?: string | null;
  width?: number | null;
  height?: number | null;
  fps?: number | null;
}

/**
 * Takes what follows the last dot of the file name: `/a/b.MP4` gives `mp4`, while `/a.b/c` gives
 * undefined because no slash may follow the dot.
 */
const containerOf = (path: string): string | undefined => /\.([^./\\]+)$/.exec(path)?.[1]?.toLowerCase();

/**
 * `/Volumes/Disk/a.mp4` is external and `/Users/a.mp4` internal; a path without a leading slash,
 * such as `C:\a.mp4`, stays unknown.
 */
const volumeOf = (path: string): MediaFacts['volume'] =>
  /^\/Volumes\/[^/]+/.test(path) ? 'external' : path.startsWith('/') ? 'internal' : undefined;

const sizeOf = (path: string): number | undefined => {
  try {
    return statSync(path).size;
  } catch {
    return undefined;
  }
};

/** Facts about a source file; unknown ones are left out. */
export function mediaFactsFor(
  path: string,
  known: Pick<MediaFacts, 'processedSec' | 'sourceSec'> = {},
  stream: KnownStream | null = null,
): MediaFacts {
  // For the stream values `||` turns null, 0 and an empty codec into undefined; a file size of 0
  // is kept.
  return omitUndefined<MediaFacts>({
    sourceBytes: sizeOf(path),
    container: containerOf(path),
    volume: volumeOf(path),
    processedSec: known.processedSec,
    sourceSec: known.sourceSec,
    vcodec: stream?.vcodec || undefined,
    width: stream?.width || undefined,
    height: stream?.height || undefined,
    fps: stream?.fps || undefined,
  });
}
