import { crc32 } from 'node:zlib';

const SIGNATURE_BYTES = 8;
/** The length before a chunk's data, its type and the checksum behind. */
const AROUND_DATA = 12;

const number32 = (value: number): Buffer => {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
};

function chunk(type: string, ...data: readonly Buffer[]): Buffer[] {
  const body = [Buffer.from(type, 'latin1'), ...data];
  const length = data.reduce((sum, { byteLength }) => sum + byteLength, 0);
  return [number32(length), ...body, number32(body.reduce((sum, bytes) => crc32(bytes, sum), 0))];
}

function chunksOf(png: Buffer): { type: string; data: Buffer }[] {
  const chunks: { type: string; data: Buffer }[] = [];
  for (let at = SIGNATURE_BYTES; at < png.length; ) {
    const length = png.readUInt32BE(at);
    chunks.push({
      type: png.toString('latin1', at + 4, at + 8),
      data: png.subarray(at + 8, at + 8 + length),
    });
    at += length + AROUND_DATA;
  }
  return chunks;
}

/** Makes one animated PNG of so many pictures of the same size, without compressing them again. */
export function animatedPng(count: number) {
  let sequence = 0;
  return {
    /** The next bytes of the file, with this PNG file's picture. */
    frame(png: Buffer, milliseconds: number): Buffer {
      const chunks = chunksOf(png);
      const header = chunks.find(({ type }) => type === 'IHDR')!.data;
      const pixels = chunks.filter(({ type }) => type === 'IDAT').map(({ data }) => data);
      // Size, place, delay as a fraction, and that the picture replaces the one before.
      const control = Buffer.alloc(22);
      control.set(header.subarray(0, 8));
      control.writeUInt16BE(milliseconds, 16);
      control.writeUInt16BE(1000, 18);
      const isFirst = sequence === 0;
      const start = isFirst
        ? [
            png.subarray(0, SIGNATURE_BYTES),
            ...chunk('IHDR', header),
            ...chunk('acTL', number32(count), number32(1)),
          ]
        : [];
      const shown = chunk('fcTL', number32(sequence++), control);
      const data = isFirst ? chunk('IDAT', ...pixels) : chunk('fdAT', number32(sequence++), ...pixels);
      return Buffer.concat([...start, ...shown, ...data]);
    },
    end: Buffer.concat(chunk('IEND')),
  };
}
