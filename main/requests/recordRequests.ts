/*
 * Answers the page's requests to hash a video, load and save its records, write clip metadata and
 * choose free file names. What the page sends is treated as unknown: the handlers that take a path
 * test it before they touch the disk, then pass it to the project and media modules. Clip and
 * street records lie in one folder below the user data. The two free-name handlers also read the
 * destinations of running exports, so a name can be taken before its file exists.
 */
import { readFile } from 'node:fs/promises';
import { isAbsolute, join, resolve } from 'node:path';
import { isRec, isStr } from '../../shared/general/typeGuards.ts';
import { isUncPath } from '../../shared/looks/lookValidation.ts';
import type { ClipsProject } from '../../shared/records/clipsProject.ts';
import type { ClipsAnalysis } from '../../shared/records/renderJob.ts';
import type { StreetProject } from '../../shared/records/streetProject.ts';
import { searchResultOf } from '../engine/searchResults.ts';
import { dropMissingProxy } from '../media/sweeps/missingProxies.ts';
import { VIDEO_EXT } from '../paths/extensions.ts';
import { freeVideoPath } from '../paths/freeVideoPath.ts';
import { isSafeLocalInput, isWithin } from '../paths/guards.ts';
import {
  freeClipPath,
  metadataPathFor,
  ownsMetadataFile,
  writeClipMetadata,
} from '../projects/clipMetadata.ts';
import { loadProject, saveProject } from '../projects/clipsProject.ts';
import { contentHash } from '../projects/contentHash.ts';
import { dropStaleFraming, stampFramingVersion } from '../projects/framingVersion.ts';
import { loadStreetProject, saveStreetProject } from '../projects/street/streetProject.ts';
import type { RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

/** A record below the temporary folder; the folder itself is none. */
const isAnalysisPath = (path: unknown, temporary: string): path is string =>
  typeof path === 'string' &&
  path !== '' &&
  resolve(path) !== resolve(temporary) &&
  isWithin(temporary, path) &&
  resolve(path).endsWith('.json');

/**
 * Only a literal true counts: { aside: 'yes' }, null and a missing argument give { aside: false }.
 */
const saveOptions = (options: unknown) => ({ aside: isRec(options) && options.aside === true });

export function recordRequests({ app, media, engine }: Pick<HostServices, 'app' | 'media' | 'engine'>) {
  const records = () => join(app.path('userData'), 'clips-projects');
  return {
    async clipsHash(_, path) {
      if (!isSafeLocalInput(path)) throw new Error('hash path not permitted');
      return media.readMedia(path, () => contentHash(path));
    },
    async clipsLoadProject(_, hash) {
      // A hash without a record skips the framing step, and the empty answer goes to the page as
      // it is.
      const record = await dropMissingProxy(await loadProject(records(), hash));
      return record && dropStaleFraming(record, app.version);
    },
    clipsSaveProject(_, project, options) {
      // The cast checks nothing at run time; null or undefined becomes an empty object, so that
      // the stamp has something to work on.
      const record = stampFramingVersion((project ?? {}) as ClipsProject, app.version);
      saveProject(records(), record, saveOptions(options));
    },
    streetLoadProject: (_, hash) => loadStreetProject(records(), hash),
    streetSaveProject: (_, project, options) =>
      saveStreetProject(records(), project as StreetProject, saveOptions(options)),
    clipsWriteMetadata(_, videoPath, metadata) {
      // Refusal is a null here, not an error as in clipsHash.
      if (!isSafeLocalInput(videoPath) || !ownsMetadataFile(metadataPathFor(videoPath))) return null;
      return writeClipMetadata(videoPath, metadata);
    },
    clipsFreePath(_, videoPath, metadata) {
      // The string test stands first because the tests after it need a string.
      if (!isStr(videoPath) || isUncPath(videoPath) || !VIDEO_EXT.test(videoPath) || !isRec(metadata))
        throw new Error('clip path not permitted');
      // Edit may be exporting the same clip: both would write one file.
      return freeClipPath(videoPath, metadata, engine.runs.destinations);
    },
    // Entries of `taken` that are no strings are dropped: ['/v/a.mp4', 3] reserves only
    // '/v/a.mp4'.
    freeVideoPath(_, videoPath, taken) {
      const isPlace = isStr(videoPath) && isAbsolute(videoPath) && !isUncPath(videoPath);
      // Also the name that stands for a file on a silent drive: the page would keep it for good.
      if (!isPlace || !VIDEO_EXT.test(videoPath) || !Array.isArray(taken))
        throw new Error('video path not permitted');
      // An export that goes on in the background has no file there yet.
      return freeVideoPath(videoPath, [...taken.filter(isStr), ...engine.runs.destinations]);
    },
    clipsResultOf: (_, jobId) => (isStr(jobId) ? searchResultOf(app.path('userData'), jobId) : null),
    async clipsReadAnalysis(_, path) {
      // The check resolves the path first, so temp/../temp.json counts as outside. The ending is
      // case-sensitive: a.JSON is refused.
      if (!isAnalysisPath(path, app.path('temp'))) throw new Error('analysis path not permitted');
      return JSON.parse(await readFile(resolve(path), 'utf8')) as ClipsAnalysis;
    },
  } satisfies Partial<RequestHandlers>;
}
