/** Characters that could lead out of the work folder or that some systems forbid in file names. */
const UNSAFE = /[\\/:*?"<>|\p{Cc}]/u;

/** The file of a layer's picture. The id comes from the engine's request. */
export function pngName(id: string, key: string, index: number): string {
  if (typeof id !== 'string' || UNSAFE.test(id))
    throw new Error(`The layers can't be saved: ${JSON.stringify(id)} can't be part of a file name.`);
  return `${id}_${key}_${String(index).padStart(4, '0')}.png`;
}
