import { type Box, boxesIn, childOf, makeBox, words } from './boxes.ts';
import { type TrackSamples, trackIdOf } from './trackSamples.ts';

const MOST = 2 ** 32 - 1;
const NO_FLAGS = 0;

/** Equal neighbours as pairs of count and value. */
function pairs(values: readonly number[]): number[] {
  const found: number[] = [];
  for (const value of values) {
    if (found.length > 0 && found.at(-1) === value) found[found.length - 2]!++;
    else found.push(1, value);
  }
  return found;
}

const table = (type: string, entries: readonly number[], valuesEach: number): Buffer =>
  makeBox(type, words([NO_FLAGS, entries.length / valuesEach]), words(entries));

function offsetTable(runs: TrackSamples['runs']): Buffer {
  const entries = runs.flatMap(({ offset }) => [Math.floor(offset / 2 ** 32), offset % 2 ** 32]);
  return table('co64', entries, 2);
}

/** The file's stretches, told anew where the number of samples changes. */
const runTable = (runs: TrackSamples['runs']): Buffer =>
  table(
    'stsc',
    runs.flatMap(({ count }, index) => (count === runs[index - 1]?.count ? [] : [index + 1, count, 1])),
    3,
  );

function sampleTables({ times, delays, sizes, keys, runs, end }: TrackSamples): Buffer[] {
  // Such a table begins at 0. What a track begins later is put into each sample's delay.
  const start = times[0] ?? 0;
  const durations = times.map((time, index) => (times[index + 1] ?? end) - time);
  return [
    table('stts', pairs(durations), 2),
    table('ctts', pairs(delays.map((delay) => delay + start)), 2),
    ...(keys.length < sizes.length ? [table('stss', keys, 1)] : []),
    runTable(runs),
    makeBox('stsz', words([NO_FLAGS, 0, sizes.length]), words(sizes)),
    offsetTable(runs),
  ];
}

/** A header box with another length; `at` is where its short form holds it. */
function withDuration({ type, body }: Box, at: number, duration: number): Buffer {
  const copy = Buffer.from(body);
  const whole = Math.round(duration);
  // The long form has times of 64 bits: two stand before the length.
  if (copy[0] === 1) copy.writeBigUInt64BE(BigInt(whole), at + 8);
  else copy.writeUInt32BE(Math.min(whole, MOST), at);
  return makeBox(type, copy);
}

/** While a file grows its edit has no length; left so, nothing of the track would be shown. */
function withEditEnd({ type, body }: Box, trackEnd: number, toMovie: number): Buffer {
  const copy = Buffer.from(body);
  const isLong = copy[0] === 1;
  const last = copy.length - (isLong ? 20 : 12);
  const skipped = isLong ? Number(copy.readBigInt64BE(last + 8)) : copy.readInt32BE(last + 4);
  const duration = Math.round((trackEnd - skipped) * toMovie);
  if (isLong) copy.writeBigUInt64BE(BigInt(duration), last);
  else copy.writeUInt32BE(Math.min(duration, MOST), last);
  return makeBox(type, copy);
}

const timescaleOf = (header: Buffer): number => header.readUInt32BE(header[0] === 1 ? 20 : 12);

type Change = (box: Box) => Buffer[];
const rebuilt = (type: string, content: Buffer, change: Change): Buffer =>
  makeBox(type, ...boxesIn(content).flatMap(change));

const EMPTY_TABLES = new Set(['stts', 'ctts', 'stss', 'stsc', 'stsz', 'stco', 'co64']);

const PARENTS = new Set(['edts', 'mdia', 'minf']);

function withSamples(trak: Buffer, samples: TrackSamples, toMovie: number): Buffer {
  const change: Change = (box) => {
    if (box.type === 'tkhd') return [withDuration(box, 20, samples.end * toMovie)];
    if (box.type === 'mdhd') return [withDuration(box, 16, samples.end)];
    if (box.type === 'elst') return [withEditEnd(box, samples.shownEnd, toMovie)];
    if (PARENTS.has(box.type)) return [rebuilt(box.type, box.body, change)];
    if (box.type !== 'stbl') return [box.bytes];
    const kept = boxesIn(box.body).filter(({ type }) => !EMPTY_TABLES.has(type));
    return [makeBox('stbl', ...kept.map(({ bytes }) => bytes), ...sampleTables(samples))];
  };
  return rebuilt('trak', trak, change);
}

/** A "moov" box that tells every sample, made from the one that only names the tracks. */
export function movieIndex(moov: Buffer, tracks: ReadonlyMap<number, TrackSamples>): Buffer {
  const movieTimescale = timescaleOf(childOf(moov, 'mvhd')!);
  let length = 0;
  const traks = boxesIn(moov).flatMap(({ type, body }) => {
    const samples = type === 'trak' ? tracks.get(trackIdOf(body)) : undefined;
    if (!samples) return [];
    const toMovie = movieTimescale / timescaleOf(childOf(childOf(body, 'mdia')!, 'mdhd')!);
    length = Math.max(length, samples.end * toMovie);
    return [withSamples(body, samples, toMovie)];
  });
  return rebuilt('moov', moov, (box) => {
    if (box.type === 'mvhd') return [withDuration(box, 16, length), ...traks];
    return box.type === 'trak' || box.type === 'mvex' ? [] : [box.bytes];
  });
}
