import { lumvex } from '../../../bridge/client.ts';
import { BoundedMap } from '../../../shared/general/boundedMap.ts';
import type { FilmstripSheet, FilmstripTier } from '../../../shared/records/media.ts';
import { mediaAddress } from './mediaAddress.ts';
import { afterStage } from './stageFirst.ts';

export interface LoadedSheet extends FilmstripSheet {
  picture: HTMLImageElement;
}

/** A file that couldn't be read may come back, with the disk that it lies on. */
const FAILURE_KEPT_MS = 10_000;

function forgetFailure<T>(made: Pick<Map<string, Promise<T | null>>, 'get' | 'delete'>, key: string): void {
  const asked = made.get(key);
  void asked?.then((answer) => {
    if (answer === null) setTimeout(() => made.get(key) === asked && made.delete(key), FAILURE_KEPT_MS);
  });
}

/** Sheets are large pictures: only the ones last used stay. */
const MAX_SHEETS = 24;
const sheets = new BoundedMap<string, Promise<LoadedSheet | null>>(MAX_SHEETS);
const waveforms = new Map<string, Promise<Waveform | null>>();

async function load(path: string, tier: FilmstripTier, chunk: number): Promise<LoadedSheet | null> {
  await afterStage(path);
  const sheet = await lumvex().timelineFilmstrip({ path, tier, chunk });
  if (!sheet) return null;
  const picture = new Image();
  picture.src = mediaAddress(sheet.url);
  await picture.decode();
  return { ...sheet, picture };
}

/** A stretch of a source as a row of small pictures, or null; asked for once. */
export function filmstripSheet(
  path: string,
  tier: FilmstripTier,
  chunk: number,
): Promise<LoadedSheet | null> {
  const key = [tier, chunk, path].join('\0');
  const known = sheets.get(key);
  const sheet = known ?? load(path, tier, chunk).catch(() => null);
  sheets.set(key, sheet);
  if (!known) forgetFailure(sheets, key);
  return sheet;
}

/** How loud a source is, from 0 to 1, in even steps. */
export interface Waveform {
  peaks: Float32Array;
  stepSec: number;
}

export function waveformOf(path: string): Promise<Waveform | null> {
  const known = waveforms.get(path);
  if (known) return known;
  const asked = lumvex()
    .timelineWaveform(path)
    .then(
      (summary) =>
        summary && {
          peaks: new Float32Array(summary.amplitudes),
          stepSec: summary.bucketSize / summary.sampleRate,
        },
      () => null,
    );
  waveforms.set(path, asked);
  forgetFailure(waveforms, path);
  return asked;
}
