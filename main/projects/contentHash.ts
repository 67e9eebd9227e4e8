import { createHash } from 'node:crypto';
import { openOrdinaryFile } from '../paths/openOrdinaryFile.ts';

const MIB = 2 ** 20;

/** Names a file by its size, time and content; of a long one only its two ends are read. */
export async function contentHash(path: string): Promise<string> {
  const file = await openOrdinaryFile(path);
  try {
    const { size, mtimeMs } = await file.stat();
    const hash = createHash('sha256').update(`${size}:${mtimeMs}:`);
    const read = async (from: number, length: number) => {
      const buffer = Buffer.alloc(length);
      // One call may give less than it was asked for, on network drives above all.
      for (let done = 0; done < length; ) {
        const { bytesRead } = await file.read(buffer, done, length - done, from + done);
        if (bytesRead === 0) throw new Error('the file became shorter while it was read');
        done += bytesRead;
      }
      hash.update(buffer);
    };
    if (size <= 2 * MIB) await read(0, size);
    else {
      await read(0, MIB);
      await read(size - MIB, MIB);
    }
    return hash.digest('hex');
  } finally {
    await file.close();
  }
}
