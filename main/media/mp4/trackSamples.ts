import { type Box, boxesIn, childOf } from './boxes.ts';

/** The samples of one track in the order of their decoding; times in the track's own units. */
export interface TrackSamples {
  times: number[];
  /** From decoding to showing. */
  delays: number[];
  sizes: number[];
  /** Numbers of the samples that need no other, counted from 1. */
  keys: number[];
  /** Stretches of the file that hold samples one after another. */
  runs: { offset: number; count: number }[];
  end: number;
  /** When the last picture has been shown. */
  shownEnd: number;
}

interface Defaults {
  duration: number;
  size: number;
  flags: number;
}

const NOT_A_KEY = 0x10000;

const emptyTrack = (): TrackSamples => ({
  times: [],
  delays: [],
  sizes: [],
  keys: [],
  runs: [],
  end: 0,
  shownEnd: 0,
});

/** Reads 32-bit numbers one after another. */
const reader = (body: Buffer, start: number) => {
  let at = start;
  return () => {
    at += 4;
    return body.readUInt32BE(at - 4);
  };
};

function headerOf(traf: Box[], moofOffset: number): { id: number; base: number; defaults: Defaults } {
  const body = traf.find(({ type }) => type === 'tfhd')!.body;
  const has = (flag: number) => (body.readUInt32BE(0) & flag) !== 0;
  const next = reader(body, 4);
  const id = next();
  const base = has(0x1) ? next() * 2 ** 32 + next() : moofOffset;
  if (has(0x2)) next();
  const [duration, size, flags] = [0x8, 0x10, 0x20].map((flag) => (has(flag) ? next() : 0));
  return { id, base, defaults: { duration: duration!, size: size!, flags: flags! } };
}

function startOf(traf: Box[], otherwise: number): number {
  const body = traf.find(({ type }) => type === 'tfdt')?.body;
  if (!body) return otherwise;
  return body[0] === 1 ? Number(body.readBigUInt64BE(4)) : body.readUInt32BE(4);
}

function addRun(track: TrackSamples, body: Buffer, base: number, defaults: Defaults): void {
  const has = (flag: number) => (body.readUInt32BE(0) & flag) !== 0;
  const next = reader(body, 4);
  const count = next();
  const offset = base + (has(0x1) ? next() | 0 : 0);
  const firstFlags = has(0x4) ? next() : null;
  for (let i = 0; i < count; i++) {
    const duration = has(0x100) ? next() : defaults.duration;
    const size = has(0x200) ? next() : defaults.size;
    const flags = has(0x400) ? next() : i === 0 && firstFlags !== null ? firstFlags : defaults.flags;
    track.times.push(track.end);
    const delay = has(0x800) ? next() | 0 : 0;
    track.delays.push(delay);
    track.sizes.push(size);
    if ((flags & NOT_A_KEY) === 0) track.keys.push(track.sizes.length);
    track.end += duration;
    track.shownEnd = Math.max(track.shownEnd, track.end + delay);
  }
  track.runs.push({ offset, count });
}

/** Adds what one fragment's "moof" box tells to the tracks' samples. */
export function addFragment(tracks: Map<number, TrackSamples>, moof: Buffer, moofOffset: number): void {
  for (const { type, body } of boxesIn(moof)) {
    if (type !== 'traf') continue;
    const traf = boxesIn(body);
    const { id, base, defaults } = headerOf(traf, moofOffset);
    const track = tracks.get(id) ?? emptyTrack();
    tracks.set(id, track);
    track.end = startOf(traf, track.end);
    for (const run of traf) if (run.type === 'trun') addRun(track, run.body, base, defaults);
  }
}

export const trackIdOf = (trak: Buffer): number => {
  const header = childOf(trak, 'tkhd')!;
  return header.readUInt32BE(header[0] === 1 ? 20 : 12);
};
