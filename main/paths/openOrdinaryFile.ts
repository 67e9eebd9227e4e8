import { constants } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';

/** Opens only what is really a file: a device would be read for ever, and a pipe would wait for somebody to write. */
export async function openOrdinaryFile(path: string): Promise<FileHandle> {
  const file = await open(path, constants.O_RDONLY | constants.O_NONBLOCK);
  const isOrdinary = await file.stat().then(
    (facts) => facts.isFile(),
    () => false,
  );
  if (isOrdinary) return file;
  await file.close();
  throw new Error(`not an ordinary file: ${path}`);
}
