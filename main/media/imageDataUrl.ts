import { readFile } from 'node:fs/promises';
import { extensionOf } from '../paths/extensions.ts';

/** A picture file as an address that pages show without reaching for the file. */
export async function imageDataUrl(path: string): Promise<string> {
  const extension = extensionOf(path);
  const type = extension === 'jpg' ? 'jpeg' : extension;
  return `data:image/${type};base64,${(await readFile(path)).toString('base64')}`;
}
