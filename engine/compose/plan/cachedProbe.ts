import type { Ffmpeg } from '../../ffmpeg/ffmpeg.ts';
import type { MediaFacts } from '../../ffmpeg/mediaFacts.ts';
import { cachedOnDisk } from './cachedOnDisk.ts';

/**
 * What an unchanged file was found to hold by an earlier pass: ffprobe's start alone takes a tenth of a second. Not for
 * a file of sound that the same pass goes on to read, since `probe` also remembers whose clock begins late.
 */
export const cachedProbe = (path: string, ffmpeg: Ffmpeg, cache: string | null): Promise<MediaFacts> =>
  cachedOnDisk(cache, path, 'media', () => ffmpeg.probe(path));
