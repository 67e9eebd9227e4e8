import {
  type FontFace as Face,
  faceKey,
  PRESET_FONT_LIST,
  presetFaces,
} from '../../shared/looks/presetFonts.ts';
import { bridge } from './bridge.ts';

/** A font that a look names by its family and file. */
interface CustomFont {
  family: string;
  file: string;
}

/** No export waits longer than this for a font that may never come. */
const FONT_WAIT_MS = 3000;
/** The face of text watermarks: a variable font that the page's own style sheet declares. */
const BODY_FONT = '800 16px "Plus Jakarta Sans Variable"';

const registered = new Set<string>();
/** Faces that come from one file share its read: reading is a good part of what the first export waits for. */
const reading = new Map<string, Promise<ArrayBuffer>>();

function readFont(file: string): Promise<ArrayBuffer> {
  const bytes =
    reading.get(file) ??
    bridge()
      .readFontFile(file)
      .finally(() => reading.delete(file));
  reading.set(file, bytes);
  return bytes;
}

async function register(file: string, face: Face): Promise<void> {
  const key = faceKey(face);
  if (registered.has(key)) return;
  // Marked before the file is read, so that concurrent calls for the same face don't read it again.
  registered.add(key);
  try {
    const bytes = await readFont(file);
    const font = new FontFace(face.family, bytes, { weight: face.weight, style: face.style });
    document.fonts.add(await font.load());
  } catch {
    throw new Error(`The font "${face.family}" could not be loaded. Choose it again, or another one.`);
  }
}

/** Ends with the work or after the longest wait, whichever comes first; never fails. */
async function fontWait(work: Promise<unknown>): Promise<void> {
  let timer: number | undefined;
  const limit = new Promise<void>((resolve) => {
    timer = window.setTimeout(resolve, FONT_WAIT_MS);
  });
  await Promise.race([work.catch(() => {}), limit]);
  window.clearTimeout(timer);
}

/** For layout that has just asked for fonts which the page hasn't loaded yet. */
export const fontsSettled = (): Promise<void> =>
  document.fonts.status === 'loaded' ? Promise.resolve() : fontWait(document.fonts.ready);

const loadBodyFace = (): Promise<void> =>
  fontWait(
    document.fonts
      .load(BODY_FONT)
      .catch(() => {})
      .then(() => document.fonts.ready),
  );

/** Fails when a preset font can't be read: an export in the wrong face would look like success. */
export async function loadPresetFonts(): Promise<void> {
  const folder = bridge().fontsDir;
  await Promise.all([
    ...PRESET_FONT_LIST.flatMap((preset) =>
      presetFaces(preset).map((face) => register(`${folder}/${preset.file}`, face)),
    ),
    loadBodyFace(),
  ]);
}

export async function registerCustomFonts(fonts: readonly CustomFont[]): Promise<void> {
  await Promise.all(fonts.map(({ family, file }) => register(file, { family })));
  await fontsSettled();
}
