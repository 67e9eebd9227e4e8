import { BoundedMap } from '../../../../shared/general/boundedMap.ts';
import { type Changes, createChanges } from '../../../../shared/general/changes.ts';
import { TIER_PRIORITY } from '../../../../shared/media/filmstripTiers.ts';
import type {
  FilmstripRequest,
  FilmstripSheet,
  FilmstripTier,
  WaveformSummary,
} from '../../../../shared/records/media.ts';
import { chunksCovering, coarseBand, type SourceWindow } from './sheetGeometry.ts';
import { viewOf, type WaveformView } from './waveformBars.ts';

interface MediaLoader<Image> {
  filmstrip(request: FilmstripRequest): Promise<FilmstripSheet | null>;
  waveform(path: string): Promise<WaveformSummary | null>;
  image(url: string): Promise<Image | null>;
  /** Looks whether another file has taken this one's place: `forget` is called then. */
  check(path: string): unknown;
  /** Frees a picture that leaves the cache. */
  dispose?(image: Image): void;
}

export interface FilmstripAsk extends SourceWindow {
  path: string;
  /** Decoded in place of `path`. */
  proxyPath?: string | undefined;
  durationSec: number;
  tier: FilmstripTier;
  /** The stretches that are really seen; the finer tier is loaded for these alone. */
  windows?: readonly SourceWindow[] | undefined;
}

export interface SheetEntry<Image> {
  sheet: FilmstripSheet;
  image: Image;
}

export interface MediaCacheOptions {
  sheetLru?: number;
  waveformLru?: number;
  debounceMs?: number;
  maxInFlight?: number;
}

const DEFAULT_SHEET_LRU = 48;
const DEFAULT_WAVEFORM_LRU = 6;
const DEFAULT_DEBOUNCE_MS = 80;
const MAX_IN_FLIGHT = 2;
const KEY_META_LRU = 64;

const sheetId = (path: string, tier: FilmstripTier, chunk: number): string => `${path}:${tier}:${chunk}`;

/** Stands between the tracks and the host: asks for sheets and waveforms in order, and holds the ones last used. */
export function createTimelineMediaCache<Image>(
  loader: MediaLoader<Image>,
  {
    sheetLru = DEFAULT_SHEET_LRU,
    waveformLru = DEFAULT_WAVEFORM_LRU,
    debounceMs = DEFAULT_DEBOUNCE_MS,
    maxInFlight = MAX_IN_FLIGHT,
  }: MediaCacheOptions = {},
) {
  const sheets = new BoundedMap<string, SheetEntry<Image>>(sheetLru, (_, { image }) =>
    loader.dispose?.(image),
  );
  /** The ids of sheets that couldn't be made, by path. They are tried again once nobody shows the file. */
  const failed = new Map<string, Set<string>>();
  const askedWaveforms = new Set<string>();
  const waveforms = new BoundedMap<string, WaveformView>(waveformLru, (path) => askedWaveforms.delete(path));
  const tileSizes = new BoundedMap<string, Pick<FilmstripSheet, 'tileW' | 'tileH'>>(KEY_META_LRU);
  const generations = new BoundedMap<string, number>(KEY_META_LRU);
  const listeners = new Map<string, Changes>();
  const holders = new Map<string, number>();
  const queue = new Map<string, FilmstripRequest>();
  const started = new Set<string>();
  const timers = new Map<string, ReturnType<typeof setTimeout>>();

  const generation = (path: string): number => generations.get(path) ?? 0;

  function bump(path: string): void {
    generations.set(path, generation(path) + 1);
    listeners.get(path)?.notify();
  }

  async function loadSheet(request: FilmstripRequest): Promise<SheetEntry<Image> | null> {
    const sheet = await loader.filmstrip(request);
    const image = sheet && (await loader.image(sheet.url));
    return image ? { sheet, image } : null;
  }

  async function start(id: string, request: FilmstripRequest): Promise<void> {
    const { path } = request;
    queue.delete(id);
    started.add(id);
    const entry = await loadSheet(request).catch(() => null);
    started.delete(id);
    if (entry) {
      sheets.set(id, entry);
      tileSizes.set(path, entry.sheet);
    } else failed.set(path, (failed.get(path) ?? new Set<string>()).add(id));
    pump();
    bump(path);
  }

  function pump(): void {
    const waiting = [...queue].sort(([, a], [, b]) => TIER_PRIORITY[a.tier] - TIER_PRIORITY[b.tier]);
    for (const [id, request] of waiting.slice(0, maxInFlight - started.size)) void start(id, request);
  }

  function fill(ask: FilmstripAsk): void {
    const { path, proxyPath, durationSec } = ask;
    const enqueue = (tier: FilmstripTier, chunk: number) => {
      const id = sheetId(path, tier, chunk);
      // Touched: a sheet that is wanted now must not make room for the others of the same view.
      if (sheets.touch(id) || started.has(id) || queue.has(id) || failed.get(path)?.has(id)) return;
      queue.set(id, { path, ...(proxyPath && { proxyPath }), tier, chunk });
    };
    // Half the cache is left to the finer tier. Without one, a view of four hours can have all its pictures.
    const needed =
      ask.tier === 'coarse' ? chunksCovering('coarse', ask.fromSec, ask.toSec, durationSec).length + 1 : 0;
    const budget = Math.max(1, Math.floor(sheetLru / 2), Math.min(needed, sheetLru));
    for (const chunk of coarseBand(ask, budget)) enqueue('coarse', chunk);
    if (ask.tier !== 'coarse')
      for (const { fromSec, toSec } of ask.windows ?? [ask])
        for (const chunk of chunksCovering(ask.tier, fromSec, toSec, durationSec)) enqueue(ask.tier, chunk);
    pump();
  }

  async function loadWaveform(path: string): Promise<void> {
    askedWaveforms.add(path);
    const summary = await loader.waveform(path).catch(() => null);
    if (summary) waveforms.set(path, viewOf(summary));
    bump(path);
  }

  return {
    /** A file's first request is served at once, a burst of later ones once it has ended. */
    request(ask: FilmstripAsk): void {
      const { path } = ask;
      if (!(ask.durationSec > 0) || !path) return;
      if (generations.get(path) === undefined) {
        generations.set(path, 0);
        fill(ask);
        return;
      }
      clearTimeout(timers.get(path));
      timers.set(path, setTimeout(fill, debounceMs, ask));
    },

    /** Never starts a load. */
    sheet(path: string, tier: FilmstripTier, chunk: number): SheetEntry<Image> | undefined {
      const entry = sheets.touch(sheetId(path, tier, chunk));
      if (entry && !tileSizes.get(path)) tileSizes.set(path, entry.sheet);
      return entry;
    },

    tileSize: (path: string) => tileSizes.get(path),

    /** Starts the load when it is asked for the first time. */
    waveform(path: string): WaveformView | undefined {
      const known = waveforms.touch(path);
      if (!known && !askedWaveforms.has(path)) void loadWaveform(path);
      return known;
    },

    /** Rises with every finished load of the file. */
    generation,

    subscribe(path: string, callback: () => void): () => void {
      const changes = listeners.get(path) ?? createChanges();
      listeners.set(path, changes);
      return changes.subscribe(callback);
    },

    acquire(path: string): void {
      if (!holders.get(path)) loader.check(path);
      holders.set(path, (holders.get(path) ?? 0) + 1);
    },

    /** The next card's videos have the names of the last one's. */
    forget(path: string): void {
      for (const id of sheets.keys().filter((one) => one.startsWith(`${path}:`))) {
        loader.dispose?.(sheets.get(id)!.image);
        sheets.delete(id);
      }
      for (const byPath of [failed, waveforms, askedWaveforms, tileSizes]) byPath.delete(path);
      bump(path);
    },

    /** The last holder takes the file's waiting work with it; finished sheets stay until they are evicted. */
    release(path: string): void {
      const left = (holders.get(path) ?? 0) - 1;
      holders.set(path, left);
      if (left > 0) return;
      clearTimeout(timers.get(path));
      for (const [id, request] of queue) if (request.path === path) queue.delete(id);
      for (const byPath of [holders, timers, failed, waveforms, askedWaveforms, tileSizes, generations])
        byPath.delete(path);
    },
  };
}
