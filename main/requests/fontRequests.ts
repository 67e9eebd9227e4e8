/*
 * Serves the page fonts from the web, from files the user picks and from the engine's folder,
 * along with the typing sound. The user data folder is looked up once and shared by web and
 * imported fonts.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { TYPING_SFX_FILE } from '../../shared/caption/typewriter.ts';
import { importFontFile, readFontFile, readPresetFonts } from '../fonts/localFonts.ts';
import { createWebFonts } from '../fonts/webFonts.ts';
import type { RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

const FONT_EXTENSIONS = ['ttf', 'otf', 'ttc'];

export function fontRequests({ app, enginePool }: Pick<HostServices, 'app' | 'enginePool'>) {
  const userData = app.path('userData');
  const web = createWebFonts(userData);
  // Looked up at each call, so a change of the engine's home after setup is seen.
  const engineFolder = () => enginePool.command.home;
  return {
    listFonts: () => web.listGoogleFonts(),
    ensureFont: (_, family) => web.ensureGoogleFont(String(family)),
    previewFont: (_, family) => web.ensureFontPreview(String(family)),
    readFont: (_, file) => readFontFile(userData, file),
    presetFonts: () => readPresetFonts(engineFolder()),
    async pickFont({ window }) {
      // Both cases are listed, such as ttf and TTF, for dialogs that match extensions exactly.
      const extensions = [...FONT_EXTENSIONS, ...FONT_EXTENSIONS.map((extension) => extension.toUpperCase())];
      const [path] = await app.dialogs.open(window, { filters: [{ name: 'Font', extensions }] });
      // With nothing chosen there is no first path, and the answer is null.
      return path ? importFontFile(userData, path) : null;
    },
    // A sound file that cannot be read answers null instead of failing the request.
    typingTaps: () => readFile(join(engineFolder(), 'sfx', TYPING_SFX_FILE)).catch(() => null),
  } satisfies Partial<RequestHandlers>;
}
