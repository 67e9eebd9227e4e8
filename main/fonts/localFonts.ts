/*
 * Turns font files on disk into Base64 text. An import checks a file, copies it below the cache
 * folder and answers the copy's path; a later read takes a path only if it counts as within that
 * same folder. Presets come straight from the engine's folder, without a copy in the cache.
 */
import { mkdirSync, readFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { PRESET_FONT_FILES } from '../../shared/looks/presetFonts.ts';
import type { LoadedFont, PresetFontFile } from '../../shared/records/fonts.ts';
import { isWithin } from '../paths/guards.ts';
import { sha256 } from '../paths/sha256.ts';
import { writeFileAtomic } from '../paths/writeFileAtomic.ts';
import { familyOf, isFont } from './fontFile.ts';

export const fontCache = (userData: string): string => join(userData, 'fonts');

/** Keeps a copy named by its content, so that the same file imported twice is one. */
export function importFontFile(userData: string, path: string): LoadedFont {
  const bytes = readFileSync(path);
  // Refused before anything is written, so a bad file leaves no folder and no copy behind.
  if (!isFont(bytes)) throw new Error("That file isn't a font that can be used.");
  const folder = join(fontCache(userData), 'imported');
  mkdirSync(folder, { recursive: true });
  const file = join(folder, `${sha256(bytes).slice(0, 16)}.ttf`);
  writeFileAtomic(file, bytes);
  const name = path.split(/[/\\]/).pop() ?? path;
  // Only the last extension goes, and a leading dot stays: "My.Sans.otf" gives "My.Sans", while
  // ".otf" is kept whole.
  const family = familyOf(bytes, name.replace(/(?<=.)\.[^.]*$/, ''));
  return { family, fontName: family, file, dataBase64: bytes.toString('base64') };
}

export function readFontFile(userData: string, file: unknown): string {
  if (typeof file !== 'string' || !isWithin(fontCache(userData), file)) {
    throw new Error('refused: outside font cache');
  }
  return readFileSync(file).toString('base64');
}

/** The fonts that come with the program; one that can't be read is left out. */
export async function readPresetFonts(engineFolder: string): Promise<PresetFontFile[]> {
  const files = await Promise.all(
    PRESET_FONT_FILES.map(async (file) => {
      // A failed read becomes null here, since one rejection would make Promise.all lose the other
      // fonts.
      const bytes = await readFile(join(engineFolder, 'fonts', file)).catch(() => null);
      return bytes && { file, dataBase64: bytes.toString('base64') };
    }),
  );
  return files.filter((file) => file !== null);
}
