import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FontFamily, LoadedFont } from '../../shared/records/fonts.ts';
import { writeWhole } from '../paths/writeWhole.ts';
import { isFont, readFamilyName } from './fontFile.ts';

const TTF_UA = 'Lumvex/1.0';
const REQUEST_TIMEOUT_MS = 15_000;

const family = (category: string, ...names: string[]): FontFamily[] =>
  names.map((name) => ({ family: name, category }));

/** Offered when neither the service nor an earlier list can be read. */
export const FALLBACK_FONTS: readonly FontFamily[] = [
  ...family('sans-serif', 'Roboto', 'Open Sans', 'Montserrat', 'Poppins', 'Oswald', 'Anton'),
  ...family('display', 'Bebas Neue'),
  ...family('sans-serif', 'Archivo Black'),
  ...family('display', 'Lobster'),
  ...family('handwriting', 'Pacifico'),
  ...family('serif', 'Playfair Display', 'Merriweather'),
  ...family('display', 'Bangers'),
  ...family('handwriting', 'Caveat'),
];

export interface FontService {
  /** Serves "/metadata/fonts". */
  catalogue: string;
  /** Serves "/css2" and "/css". */
  css: string;
}

export const fontService = (env: Record<string, string | undefined> = process.env): FontService => ({
  catalogue: env.LUMVEX_FONT_CATALOGUE_ORIGIN || 'https://fonts.google.com',
  css: env.LUMVEX_FONT_CSS_ORIGIN || 'https://fonts.googleapis.com',
});

/** A family's file stem; one without ASCII letters gets a name of its own instead of sharing the empty one. */
export const slug = (name: string): string =>
  name.replace(/[^A-Za-z0-9]+/g, '-').replace(/^-|-$/g, '') ||
  `family-${createHash('sha256').update(name).digest('hex').slice(0, 12)}`;

/** The TrueType file that a style sheet names. A service on this machine may be asked without encryption. */
export function pickTtfUrl(css: string): string | null {
  const url = String.raw`url\(\s*['"]?((?:https|http://(?:localhost|127\.0\.0\.1))[^)'"\s]*?)['"]?\s*\)`;
  const declared = new RegExp(String.raw`${url}\s*format\(\s*['"]truetype['"]\s*\)`).exec(css);
  const named = new RegExp(url.replace('*?)', String.raw`*?\.ttf)`)).exec(css);
  return declared?.[1] ?? named?.[1] ?? null;
}

const get = (url: string, headers: Record<string, string> = { 'user-agent': TTF_UA }): Promise<Response> =>
  fetch(url, { headers, signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS) });

function keptFont(file: string): Buffer | null {
  try {
    const bytes = readFileSync(file);
    return isFont(bytes) ? bytes : null;
  } catch {
    return null;
  }
}

export interface WebFonts {
  listGoogleFonts(): Promise<FontFamily[]>;
  ensureGoogleFont(family: string): Promise<LoadedFont>;
  /** A face with only the letters of the family's own name, in Base64. */
  ensureFontPreview(family: string): Promise<string>;
}

/** The catalogue of a web-font service, its families downloaded once and kept below the user-data folder. */
export function createWebFonts(userData: string, service = fontService()): WebFonts {
  const cache = join(userData, 'fonts');
  const catalogueFile = join(cache, 'catalogue.json');
  let catalogue: Promise<FontFamily[]> | null = null;
  const underWay = new Map<string, Promise<Buffer>>();

  const fetchCatalogue = async (): Promise<FontFamily[]> => {
    const response = await get(`${service.catalogue}/metadata/fonts`, {});
    if (!response.ok) throw new Error(`the font service returned ${response.status}`);
    const text = await response.text();
    const { familyMetadataList = [] } = JSON.parse(text.slice(text.indexOf('{'))) as {
      familyMetadataList?: { family: string; category?: string }[];
    };
    const list = familyMetadataList
      .map(({ family: name, category = '' }) => ({ family: name, category }))
      .sort((a, b) => a.family.localeCompare(b.family));
    if (list.length > 0) {
      mkdirSync(cache, { recursive: true });
      writeWhole(catalogueFile, JSON.stringify(list));
    }
    return list;
  };

  const storedCatalogue = (): FontFamily[] => {
    try {
      return JSON.parse(readFileSync(catalogueFile, 'utf8'));
    } catch {
      return [...FALLBACK_FONTS];
    }
  };

  const resolveTtfUrl = async (name: string): Promise<string> => {
    const encoded = encodeURIComponent(name);
    let reason = 'no response';
    for (const query of [`/css2?family=${encoded}&display=swap`, `/css?family=${encoded}`]) {
      try {
        const response = await get(service.css + query);
        const url = response.ok ? pickTtfUrl(await response.text()) : null;
        if (url) return url;
        reason = response.ok ? 'it has no TrueType file' : `the font service returned ${response.status}`;
      } catch {
        reason = 'the font service could not be reached';
      }
    }
    throw new Error(`Couldn't load "${name}" — ${reason}.`);
  };

  /** The kept file, or a fresh download that is a font: one at a time for each file. */
  const keep = (file: string, download: () => Promise<Buffer>): Promise<Buffer> => {
    const kept = keptFont(file);
    if (kept) return Promise.resolve(kept);
    const running = underWay.get(file);
    if (running) return running;
    const fresh = download()
      .then((bytes) => {
        mkdirSync(join(file, '..'), { recursive: true });
        writeWhole(file, bytes);
        return bytes;
      })
      .finally(() => underWay.delete(file));
    underWay.set(file, fresh);
    return fresh;
  };

  const fontAt = async (url: string, failure: string): Promise<Buffer> => {
    const response = await get(url).catch(() => null);
    const bytes = response?.ok ? Buffer.from(await response.arrayBuffer()) : null;
    if (!bytes || !isFont(bytes)) throw new Error(failure);
    return bytes;
  };

  return {
    listGoogleFonts() {
      catalogue ??= fetchCatalogue().catch(storedCatalogue);
      return catalogue;
    },
    async ensureGoogleFont(name) {
      const file = join(cache, 'google', `${slug(name)}.ttf`);
      const bytes = await keep(file, async () =>
        fontAt(await resolveTtfUrl(name), `Could not download "${name}"`),
      );
      return {
        family: name,
        fontName: readFamilyName(bytes) ?? name,
        file,
        dataBase64: bytes.toString('base64'),
      };
    },
    async ensureFontPreview(name) {
      const failure = `No preview for "${name}"`;
      const bytes = await keep(join(userData, 'font-previews', `${slug(name)}.ttf`), async () => {
        const encoded = encodeURIComponent(name);
        const response = await get(`${service.css}/css2?family=${encoded}&text=${encoded}`).catch(() => null);
        const url = response?.ok ? pickTtfUrl(await response.text()) : null;
        if (!url) throw new Error(failure);
        return fontAt(url, failure);
      });
      return bytes.toString('base64');
    },
  };
}
