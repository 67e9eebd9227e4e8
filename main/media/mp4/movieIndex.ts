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

const timescaleOf = (header: Buffer): number => header.readUInt32BE(header[0] === 1 ? 20 : 12);

type Change = (box: Box) => Buffer[];
const rebuilt = (type: string, content: Buffer, change: Change): Buffer =>
  makeBox(type, ...boxesIn(content).flatMap(change));

const EMPTY_TABLES = new Set(['stts', 'ctts', 'stss', 'stsc', 'stsz', 'stco', 'co64']);

function withSamples(trak: Buffer, samples: TrackSamples, movieTimescale: number): Buffer {
  const timescale = timescaleOf(childOf(childOf(trak, 'mdia')!, 'mdhd')!);
  const change: Change = (box) => {
    if (box.type === 'tkhd') return [withDuration(box, 20, (samples.end / timescale) * movieTimescale)];
    if (box.type === 'mdhd') return [withDuration(box, 16, samples.end)];
    if (box.type === 'mdia' || box.type === 'minf') return [rebuilt(box.type, box.body, change)];
    if (box.type !== 'stbl') return [box.bytes];
    const kept = boxesIn(box.body).filter(({ type }) => !EMPTY_TABLES.has(type));
    return [makeBox('stbl', ...kept.map(({ bytes }) => bytes), ...sampleTables(samples))];
  };
  return rebuilt('trak', trak, change);
}

/** A "moov" box that tells every sample, made from the one that only names the tracks. */
export function movieIndex(moov: Buffer, tracks: ReadonlyMap<number, TrackSamples>): Buffer {
  const movieTimescale = timescaleOf(childOf(moov, 'mvhd')!);
  let seconds = 0;
  const traks = boxesIn(moov).flatMap(({ type, body }) => {
    const samples = type === 'trak' ? tracks.get(trackIdOf(body)) : undefined;
    if (!samples) return [];
    const timescale = timescaleOf(childOf(childOf(body, 'mdia')!, 'mdhd')!);
    seconds = Math.max(seconds, samples.end / timescale);
    return [withSamples(body, samples, movieTimescale)];
  });
  return rebuilt('moov', moov, (box) => {
    if (box.type === 'mvhd') return [withDuration(box, 16, seconds * movieTimescale), ...traks];
    return box.type === 'trak' || box.type === 'mvex' ? [] : [box.bytes];
  });
}
