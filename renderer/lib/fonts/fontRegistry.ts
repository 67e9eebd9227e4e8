import { lumvex } from '../../../bridge/client.ts';
import { faceKey, PRESET_FONT_LIST, presetFaces } from '../../../shared/looks/presetFonts.ts';
import type { LoadedFont } from '../../../shared/records/fonts.ts';

interface FaceDescriptors {
  weight?: string;
  style?: string;
}

/** How a look refers to a downloaded or imported font. */
export interface PageFont {
  fontName: string;
  file: string;
}

const PREVIEW_SLOTS = 4;

/** The faces registered so far, by key; nothing is ever taken out. */
const loaded = new Set<string>();
const previewState = new Map<string, 'ok' | 'fail'>();
const previewQueue: (() => void)[] = [];
let previewsInFlight = 0;

/** By index: `Uint8Array.from` with a text takes ten times as long, and megabytes of fonts come at the start. */
function toArrayBuffer(base64: string): ArrayBuffer {
  const text = atob(base64);
  const bytes = new Uint8Array(text.length);
  for (let i = 0; i < text.length; i++) bytes[i] = text.charCodeAt(i);
  return bytes.buffer;
}

/** Makes a family known to the page; fails when the bytes are no font. */
async function register(
  family: string,
  base64: string,
  descriptors: FaceDescriptors = {},
  key = family,
): Promise<void> {
  if (loaded.has(key)) return;
  const face = new FontFace(family, toArrayBuffer(base64), descriptors);
  await face.load();
  document.fonts.add(face);
  loaded.add(key);
}

/** Registers the bundled fonts; one that fails to load is skipped. */
export async function ensurePresetFonts(): Promise<void> {
  const files = await lumvex()
    .presetFonts()
    .catch(() => []);
  const bytes = new Map(files.map(({ file, dataBase64 }) => [file, dataBase64]));
  await Promise.allSettled(
    PRESET_FONT_LIST.flatMap((preset) => {
      const data = bytes.get(preset.file);
      if (!data) return [];
      return presetFaces(preset).map((face) => {
        const { family, weight, style } = face;
        return register(family, data, { ...(weight && { weight }), ...(style && { style }) }, faceKey(face));
      });
    }),
  );
}

async function registerLoaded({ fontName, file, dataBase64 }: LoadedFont): Promise<PageFont> {
  await register(fontName, dataBase64);
  return { fontName, file };
}

export const loadGoogleFont = async (family: string): Promise<PageFont> =>
  registerLoaded(await lumvex().ensureFont(family));

/** Null when the user picked nothing. */
export async function loadUploadedFont(): Promise<PageFont | null> {
  const font = await lumvex().pickFont();
  return font && registerLoaded(font);
}

/** Makes sure that a font which a look refers to can be drawn; a failure is tried again next time. */
export async function ensureFontLoaded(fontName?: string, file?: string): Promise<void> {
  if (!fontName || !file || loaded.has(fontName)) return;
  try {
    await register(fontName, await lumvex().readFont(file));
  } catch {
    // The look shows in the default font meanwhile.
  }
}

export const previewFamily = (family: string): string => `${family} __preview`;

async function acquirePreviewSlot(): Promise<void> {
  if (previewsInFlight >= PREVIEW_SLOTS) await new Promise<void>((resolve) => previewQueue.push(resolve));
  previewsInFlight++;
}

function releasePreviewSlot(): void {
  previewsInFlight--;
  previewQueue.shift()?.();
}

/** Loads the few letters that show a family's name in its own face; a failure is remembered. */
export async function loadFontPreview(family: string): Promise<boolean> {
  const key = previewFamily(family);
  const known = previewState.get(key);
  if (known) return known === 'ok';
  if (loaded.has(key)) return true;
  await acquirePreviewSlot();
  try {
    await register(key, await lumvex().previewFont(family));
    previewState.set(key, 'ok');
    return true;
  } catch {
    previewState.set(key, 'fail');
    return false;
  } finally {
    releasePreviewSlot();
  }
}
