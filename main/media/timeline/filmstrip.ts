/*
 * Answers a request for one sheet of tiles with a media URL and the numbers needed to place it.
 * The request is checked, then named after the file's version, tier and chunk; that name is both
 * the path on disk and the key under which simultaneous requests share one run. A missing sheet is
 * made inside a timeline slot, under a temporary name first. Errors in extraction end as a log
 * line and a null answer.
 */
import { existsSync } from 'node:fs';
import { mkdir, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { createSingleFlight } from '../../../shared/general/singleFlight.ts';
import { hasMediaExt } from '../../../shared/media/extensions.ts';
import { FILMSTRIP_TIERS, TIER_PRIORITY } from '../../../shared/media/filmstripTiers.ts';
import type { FilmstripRequest, FilmstripSheet } from '../../../shared/records/media.ts';
import { getLogger } from '../../logging/logger.ts';
import { isSafeLocalInput } from '../../paths/guards.ts';
import { sourceKey } from '../fileVersion.ts';
import type { Hardware } from '../proxy/hardware.ts';
import type { MediaScheme } from '../scheme/mediaScheme.ts';
import { failureText } from '../tools/mediaTools.ts';
import { chunkPlan } from './chunkPlan.ts';
import { filmstripArgs, type SheetJob } from './filmstripArgs.ts';
import { lostKeyFrames } from './lostKeyFrames.ts';
import type { SourceMetaReader } from './sourceMeta.ts';
import type { TimelineTools } from './timelineTools.ts';

interface Services {
  /** Where the sheets are kept. */
  folder: string;
  timeline: TimelineTools;
  sourceMeta: SourceMetaReader;
  hardware: Pick<Hardware, 'hwDecodeAvailable'>;
  scheme: Pick<MediaScheme, 'allowMediaPath'>;
}

const isVideo = (path: unknown): path is string => isSafeLocalInput(path) && hasMediaExt(path);

/**
 * The value arrives untyped, so each field is checked before it is used in a path or a table
 * lookup. An empty proxy path passes and counts as none. Only the tier table's own keys are
 * accepted, which keeps inherited names such as "toString" out.
 */
function isFilmstripRequest(value: unknown): value is FilmstripRequest {
  if (typeof value !== 'object' || value === null) return false;
  const { path, proxyPath, tier, chunk } = value as Partial<Record<keyof FilmstripRequest, unknown>>;
  return (
    isVideo(path) &&
    (!proxyPath || isVideo(proxyPath)) &&
    typeof tier === 'string' &&
    Object.hasOwn(FILMSTRIP_TIERS, tier) &&
    Number.isInteger(chunk) &&
    (chunk as number) >= 0
  );
}

/** Makes the timeline's pictures: each sheet of a version of a file once, then from the disk. Never fails. */
export function createFilmstrip({ folder, timeline, sourceMeta, hardware, scheme }: Services) {
  const log = getLogger('timeline');
  const runs = createSingleFlight<FilmstripSheet | null>();
  // Shared by all sheets of this instance: one failed hardware run sends every later sheet to
  // software decoding.
  let hwFilmstripBroken = false;

  const run = async (job: SheetJob, everyFrame: boolean): Promise<{ hw: boolean; output: string }> => {
    const hwDecode = job.tier === 'coarse' && !hwFilmstripBroken && (await hardware.hwDecodeAvailable());
    try {
      return { hw: hwDecode, ...(await timeline.runFfmpeg(filmstripArgs(job, { hwDecode, everyFrame }))) };
    } catch (error) {
      // A software run has nothing to fall back on, so its error goes up to makeSheet, which
      // answers null.
      if (!hwDecode) throw error;
      hwFilmstripBroken = true;
      log.warn('videotoolbox filmstrip decode failed; software from here', {
        error: failureText(error, 400),
      });
      return {
        hw: false,
        ...(await timeline.runFfmpeg(filmstripArgs(job, { hwDecode: false, everyFrame }))),
      };
    }
  };

  const generateSheet = async (job: SheetJob, sheet: string): Promise<void> => {
    const startedAt = performance.now();
    // What an earlier run left there would be taken for this one's picture.
    await rm(job.output, { force: true });
    const { hw, output } = await run(job, false);
    // A run may end without an error and still write no picture. Only the coarse tier's first run
    // skips frames and prints their times, so only its output is compared with the stored key
    // frames. The second run decodes everything into the same temporary file.
    if (!existsSync(job.output) || (job.tier === 'coarse' && (await lostKeyFrames(timeline, job, output))))
      await run(job, true);
    // Renaming comes last, so a file under the final name is a finished sheet and makeSheet can go
    // by its existence alone.
    await rename(job.output, sheet);
    const { startSec, count: tiles } = job.plan;
    const ms = Math.round(performance.now() - startedAt);
    log.info('filmstrip sheet', { tier: job.tier, startSec, tiles, hw, ms });
  };

  const makeSheet = async (request: FilmstripRequest, key: string, sheet: string) => {
    const { path, proxyPath, tier, chunk } = request;
    // Needed even when the sheet is already on disk, because the answer carries the tile size and
    // count.
    const meta = await sourceMeta(key, path);
    const plan = meta && chunkPlan(tier, chunk, meta.durationSec);
    if (!plan) return null;
    const { tileW, tileH } = meta;
    // The colour facts were read from the source, so they are not applied to a proxy.
    const hdr = proxyPath ? undefined : meta.hdr;
    if (!existsSync(sheet)) {
      const tile = { tileW, tileH };
      const job = { input: proxyPath || path, output: `${sheet}.part`, tier, plan, tile, hdr };
      try {
        await timeline.inSlot(TIER_PRIORITY[tier], async () => {
          await mkdir(folder, { recursive: true });
          await generateSheet(job, sheet);
        });
      } catch (error) {
        log.warn('filmstrip sheet failed', { tier, chunk, error: failureText(error, 400) });
        return null;
      }
    }
    const { count, startSec, intervalSec } = plan;
    return { url: scheme.allowMediaPath(sheet), tileW, tileH, count, startSec, intervalSec };
  };

  return async (request: unknown): Promise<FilmstripSheet | null> => {
    if (!isFilmstripRequest(request)) return null;
    const key = await sourceKey(request.path).catch(() => null);
    if (key === null) return null;
    const sheet = join(folder, `${key}.${request.tier}.${request.chunk}.jpg`);
    return runs.run(sheet, () => makeSheet(request, key, sheet));
  };
}
