/** MP4 files are made of boxes: a size, four letters, and a content that may be boxes again. */
export interface Box {
  type: string;
  /** The whole box, its header included. */
  bytes: Buffer;
  body: Buffer;
}

const HEADER = 8;

export function boxesIn(bytes: Buffer): Box[] {
  const boxes: Box[] = [];
  for (let at = 0; at + HEADER <= bytes.length; ) {
    const size = bytes.readUInt32BE(at);
    if (size < HEADER || at + size > bytes.length) throw new Error('a damaged MP4 box');
    const whole = bytes.subarray(at, at + size);
    boxes.push({ type: whole.toString('latin1', 4, HEADER), bytes: whole, body: whole.subarray(HEADER) });
    at += size;
  }
  return boxes;
}

export function makeBox(type: string, ...content: Buffer[]): Buffer {
  const header = Buffer.alloc(HEADER);
  header.writeUInt32BE(content.reduce((sum, { length }) => sum + length, HEADER));
  header.write(type, 4, 'latin1');
  return Buffer.concat([header, ...content]);
}

/** A row of 32-bit numbers; negative ones as their two's complement. */
export function words(values: ArrayLike<number>): Buffer {
  const bytes = Buffer.alloc(values.length * 4);
  for (let i = 0; i < values.length; i++) bytes.writeInt32BE(values[i]! | 0, i * 4);
  return bytes;
}

export const childOf = (box: Buffer, type: string): Buffer | undefined =>
  boxesIn(box).find((child) => child.type === type)?.body;
