/*
 * Defines the timing record of a run and gives it two forms: a JSON file that holds everything,
 * and a single log line that holds the main figures. Writing a file also prunes the folder, so its
 * size stays bounded without a separate cleanup. The line is built from items joined by spaces,
 * and facts the record lacks mostly add no item, so a run that failed early gives a shorter line.
 */
import { mkdir, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { sum } from '../../shared/general/sum.ts';
import { formatBytes } from '../engine/budget.ts';
import { lastMeaningfulLine } from '../engine/engineStderr.ts';
import { writeFileAtomic } from '../paths/writeFileAtomic.ts';
import { type DeviceFacts, formatDeviceFacts } from './deviceFacts.ts';
import type { MediaFacts } from './mediaFacts.ts';

/**
 * Counts JSON files in the folder, the one just written included.
 */
const TIMING_RECORDS_KEPT = 200;

export type TimingMode =
  'edit' | 'street' | 'clips' | 'proxy' | 'multicam' | 'multicam-recut' | 'multicam-render';

/** What the engine tells of one pass; stored whole, read only here. */
export interface EngineTiming {
  pass?: string;
  /**
   * Names ending in `_s` hold seconds, whereas `wallMs` of the record holds milliseconds.
   */
  wall_s: number;
  process_cpu_s: number;
  ffmpeg: { calls: number; utime_s: number; stime_s: number };
  stages: { stage: string; t0: number; t1: number }[];
  stats: Record<string, unknown>;
}

export interface TimingContext {
  media?: MediaFacts;
  device?: DeviceFacts;
  verdict?: 'proxy' | 'native-video-only';
  proxyTier?: string;
}

/**
 * `engine` has one entry for each pass that reported its timing; `stagesSeen` is gathered from
 * events, so it exists even when the engine never got to report.
 */
export interface TimingRecord {
  runId: string;
  mode: TimingMode;
  startedAt: string;
  wallMs: number;
  outcome: 'done' | 'error';
  stagesSeen: { stage: string; t: number }[];
  engine?: EngineTiming[];
  context?: TimingContext;
  error?: string;
}

/** Begins with the start time, so that names sort by time; run ids repeat from one start to the next. */
const timingFileName = ({ startedAt, runId }: Pick<TimingRecord, 'startedAt' | 'runId'>): string =>
  `${startedAt.replace(/[:.]/g, '-')}-${runId}.json`;

/**
 * Writes first and prunes after, so the new record counts towards `keep`. With keep = 2 and three
 * JSON files, `slice(0, -2)` leaves the one whose name sorts first, which is the oldest. Should
 * there be no more files than `keep`, the slice is empty and nothing is removed.
 */
export async function writeJobTiming(
  folder: string,
  record: TimingRecord,
  keep = TIMING_RECORDS_KEPT,
): Promise<string> {
  await mkdir(folder, { recursive: true });
  const path = join(folder, timingFileName(record));
  // Diagnostics may read the folder at any moment: a record appears whole.
  writeFileAtomic(path, JSON.stringify(record, null, 2));
  const names = (await readdir(folder)).filter((name) => name.endsWith('.json')).sort();
  // A file that can't be removed doesn't fail the write; it is still in the listing next time and
  // is tried again then.
  await Promise.all(names.slice(0, -keep).map((name) => rm(join(folder, name)).catch(() => {})));
  return path;
}

/**
 * Adds up the passes of a run for the totals, but lists stages and decoders pass by pass.
 */
function engineItems(passes: EngineTiming[]): string[] {
  const cpu = sum(passes.map(({ ffmpeg }) => ffmpeg.utime_s + ffmpeg.stime_s));
  const stages = passes.flatMap((pass, index) =>
    pass.stages.map(({ stage, t0, t1 }) => {
      // Two passes can share stage names, so with more than one pass each stage gets a prefix, as
      // in `analyze:audio:1.5s`. A pass without a name is called by its position, starting at
      // `pass1`.
      const prefix = passes.length > 1 ? `${pass.pass ?? `pass${index + 1}`}:` : '';
      return `${prefix}${stage}:${(t1 - t0).toFixed(1)}s`;
    }),
  );
  const decoders = passes.flatMap(({ stats }) =>
    Object.entries(stats).flatMap(([name, entry]) => {
      // The shape of `stats` is not fixed: only objects with a `decode` key become an item, and
      // the rest stay in the JSON file alone.
      if (typeof entry !== 'object' || entry === null || !('decode' in entry)) return [];
      const { decode, sampled_fps: fps } = entry as { decode: unknown; sampled_fps?: unknown };
      return [`${name}=${decode ?? '?'}/${fps ?? '?'}fps`];
    }),
  );
  return [
    `engine_wall=${sum(passes.map((pass) => pass.wall_s)).toFixed(1)}s`,
    `engine_cpu=${sum(passes.map((pass) => pass.process_cpu_s)).toFixed(1)}s`,
    `ffmpeg=${sum(passes.map(({ ffmpeg }) => ffmpeg.calls))}calls/${cpu.toFixed(1)}s_cpu`,
    `stages=${stages.join(',')}`,
    ...decoders,
  ];
}

function mediaItems(media: MediaFacts): string[] {
  // Needs both sides, and adds the frame rate only if it is known: `1920x1080@30` or `1920x1080`.
  const size =
    media.width && media.height ? `${media.width}x${media.height}${media.fps ? `@${media.fps}` : ''}` : '';
  // Unknown parts turn into false, undefined or an empty string, and the filter drops them so that
  // no empty slashes are left.
  const source = [
    media.sourceBytes !== undefined && formatBytes(media.sourceBytes),
    media.sourceSec !== undefined && `${media.sourceSec}s`,
    media.vcodec,
    size,
    media.container,
  ].filter(Boolean);
  return [source.length > 0 && `source=${source.join('/')}`, media.volume && `volume=${media.volume}`].filter(
    (item): item is string => Boolean(item),
  );
}

/** The run in one line of the log. */
export function formatJobTimingLine(record: TimingRecord): string {
  const { mode, runId, outcome, wallMs, engine, stagesSeen, context = {}, error } = record;
  const { media, device, verdict, proxyTier } = context;
  const wallSec = wallMs / 1000;
  const items = [
    `job timing mode=${mode}`,
    `runId=${runId}`,
    `outcome=${outcome}`,
    `wall=${wallSec.toFixed(1)}s`,
  ];
  // Wall time divided by media time: 10s for 20s of media is 0.50x, so below 1 is faster than
  // playback. The check keeps a length of 0 from being divided by.
  if (media?.processedSec && media.processedSec > 0)
    items.push(`rtf=${(wallSec / media.processedSec).toFixed(2)}x`);
  // Measured stage durations win; the moments at which stages were first seen are shown only when
  // no pass reported.
  if (engine?.length) items.push(...engineItems(engine));
  else if (stagesSeen.length > 0) {
    items.push(`stages_seen=${stagesSeen.map(({ stage, t }) => `${stage}@${t.toFixed(1)}s`).join(',')}`);
  }
  if (media) items.push(...mediaItems(media));
  if (verdict) items.push(`verdict=${verdict}`);
  if (proxyTier) items.push(`proxy_tier=${proxyTier}`);
  if (device) items.push(formatDeviceFacts(device));
  if (error !== undefined) {
    // Cut to 120 characters before quoting, so the cut can't split an escape sequence. The quoting
    // escapes line breaks and quotes, which keeps the whole record on one log line.
    items.push(`error=${JSON.stringify((lastMeaningfulLine(error) || error.trim()).slice(0, 120))}`);
  }
  return items.join(' ');
}
