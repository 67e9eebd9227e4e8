import { type FileHandle, open } from 'node:fs/promises';
import { movieIndex } from './movieIndex.ts';
import { addFragment, type TrackSamples } from './trackSamples.ts';

const HEADER = 16;

async function readAt(file: FileHandle, offset: number, length: number): Promise<Buffer> {
  const bytes = Buffer.alloc(length);
  const { bytesRead } = await file.read(bytes, 0, length, offset);
  return bytes.subarray(0, bytesRead);
}

/**
 * Gives a finished MP4 of fragments one index at its end. A player that opens an hour of fragments first asks for each
 * of them, which takes it half a minute. No sample moves, so that players which read the file meanwhile go on.
 */
export async function indexFragments(path: string): Promise<void> {
  const file = await open(path, 'r+');
  try {
    const { size: end } = await file.stat();
    const tracks = new Map<number, TrackSamples>();
    let moov: { offset: number; body: Buffer } | null = null;
    for (let offset = 0; offset < end; ) {
      const header = await readAt(file, offset, HEADER);
      const type = header.toString('latin1', 4, 8);
      const short = header.readUInt32BE(0);
      const size = short === 1 ? Number(header.readBigUInt64BE(8)) : short;
      if (size < 8 || offset + size > end) throw new Error('the file ends within a box');
      if (type === 'moov') moov = { offset, body: await readAt(file, offset + 8, size - 8) };
      if (type === 'moof') addFragment(tracks, await readAt(file, offset + 8, size - 8), offset);
      offset += size;
    }
    if (!moov || tracks.size === 0) return;

    try {
      await file.write(movieIndex(moov.body, tracks), 0, undefined, end);
    } catch (error) {
      await file.truncate(end);
      throw error;
    }
    // Makes everything from the old index to the new one the samples' box: until then the file is as it was.
    const wrapper = Buffer.alloc(HEADER);
    wrapper.writeUInt32BE(1);
    wrapper.write('mdat', 4, 'latin1');
    wrapper.writeBigUInt64BE(BigInt(end - moov.offset), 8);
    await file.write(wrapper, 0, HEADER, moov.offset);
  } finally {
    await file.close();
  }
}
