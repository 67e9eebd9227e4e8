import { extensionOf } from '../../shared/media/extensions.ts';
import { openOrdinaryFile } from '../paths/openOrdinaryFile.ts';

/** More than any picture has, and no more than the page can bear as one text. */
const MOST_BYTES = 100 * 2 ** 20;

/** A picture file as an address that pages show without reaching for the file. */
export async function imageDataUrl(path: string): Promise<string> {
  const extension = extensionOf(path);
  const type = extension === 'jpg' ? 'jpeg' : extension;
  const file = await openOrdinaryFile(path);
  try {
    if ((await file.stat()).size > MOST_BYTES) throw new Error(`too large for a picture: ${path}`);
    return `data:image/${type};base64,${(await file.readFile()).toString('base64')}`;
  } finally {
    await file.close();
  }
}
