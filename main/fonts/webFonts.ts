import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isRec, isStr } from '../../shared/general/typeGuards.ts';
import type { FontFamily, LoadedFont } from '../../shared/records/fonts.ts';
import { sha256 } from '../paths/sha256.ts';
import { writeFileAtomic } from '../paths/writeFileAtomic.ts';
import { familyOf, isFont } from './fontFile.ts';
import { fontCache } from './localFonts.ts';

const TTF_UA = 'Lumvex/1.0';
/** For a whole answer: some families are files of ten megabytes. */
const REQUEST_TIMEOUT_MS = 30_000;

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

interface FontService {
  /** Serves "/metadata/fonts". */
  catalogue: string;
  /** Serves "/css2" and "/css". */
  css: string;
  timeoutMs: number;
}

const fontService = (env: Record<string, string | undefined> = process.env): FontService => ({
  catalogue: env.LUMVEX_FONT_CATALOGUE_ORIGIN || 'https://fonts.google.com',
  css: env.LUMVEX_FONT_CSS_ORIGIN || 'https://fonts.googleapis.com',
  timeoutMs: REQUEST_TIMEOUT_MS,
});

/** A family's file stem; one without ASCII letters gets a name of its own instead of sharing the empty one. */
export const slug = (name: string): string =>
  /[A-Za-z]/.test(name)
    ? name.replace(/[^A-Za-z0-9]+/g, '-').replace(/^-|-$/g, '')
    : `family-${sha256(name).slice(0, 12)}`;

const CSS_SOURCE = /url\(\s*['"]?([^)'"\s]+)['"]?\s*\)(\s*format\(\s*['"]truetype['"]\s*\))?/g;

/** The TrueType file that a style sheet names. Only the service's own origin may be asked without encryption. */
function pickTtfUrl(css: string, serviceOrigin: string): string | null {
  const sources = [...css.matchAll(CSS_SOURCE)]
    .map(([, url, format]) => ({ url: url!, format }))
    .filter(({ url }) => url.startsWith('https://') || url.startsWith(`${serviceOrigin}/`));
  return (
    (sources.find(({ format }) => format) ?? sources.find(({ url }) => url.endsWith('.ttf')))?.url ?? null
  );
}

/** The entries that name a family; fails for what is no list. */
const parseFamilies = (list: unknown[]): FontFamily[] =>
  list.flatMap((entry) =>
    isRec(entry) && isStr(entry.family)
      ? { family: entry.family, category: isStr(entry.category) ? entry.category : '' }
      : [],
  );

function keptFont(file: string): Buffer | null {
  try {
    const bytes = readFileSync(file);
    return isFont(bytes) ? bytes : null;
  } catch {
    return null;
  }
}

interface WebFonts {
  listGoogleFonts(): Promise<FontFamily[]>;
  ensureGoogleFont(family: string): Promise<LoadedFont>;
  /** A face with only the letters of the family's own name, in Base64. */
  ensureFontPreview(family: string): Promise<string>;
}

/** The catalogue of a web-font service, its families downloaded once and kept below the user-data folder. */
export function createWebFonts(userData: string, service = fontService()): WebFonts {
  const cache = fontCache(userData);
  const catalogueFile = join(cache, 'catalogue.json');
  let catalogue: Promise<FontFamily[]> | null = null;
  const underWay = new Map<string, Promise<Buffer>>();

  const get = (url: string, headers: Record<string, string> = { 'user-agent': TTF_UA }): Promise<Response> =>
    fetch(url, { headers, signal: AbortSignal.timeout(service.timeoutMs) });

  /** A whole answer, or null for a refusal and for one that never came or broke off. */
  const bytesAt = (url: string): Promise<Buffer | null> =>
    get(url)
      .then(async (response) => (response.ok ? Buffer.from(await response.arrayBuffer()) : null))
      .catch(() => null);

  const fetchCatalogue = async (): Promise<FontFamily[]> => {
    const response = await get(`${service.catalogue}/metadata/fonts`, {});
    if (!response.ok) throw new Error(`the font service returned ${response.status}`);
    const text = await response.text();
    const { familyMetadataList = [] } = JSON.parse(text.slice(text.indexOf('{')));
    const list = parseFamilies(familyMetadataList).sort((a, b) => a.family.localeCompare(b.family));
    if (list.length > 0) {
      mkdirSync(cache, { recursive: true });
      writeFileAtomic(catalogueFile, JSON.stringify(list));
    }
    return list;
  };

  const storedCatalogue = (): FontFamily[] => {
    try {
      return parseFamilies(JSON.parse(readFileSync(catalogueFile, 'utf8')));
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
        const url = response.ok ? pickTtfUrl(await response.text(), service.css) : null;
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
        writeFileAtomic(file, bytes);
        return bytes;
      })
      .finally(() => underWay.delete(file));
    underWay.set(file, fresh);
    return fresh;
  };

  const fontAt = async (url: string, failure: string): Promise<Buffer> => {
    const bytes = await bytesAt(url);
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
        fontName: familyOf(bytes, name),
        file,
        dataBase64: bytes.toString('base64'),
      };
    },
    async ensureFontPreview(name) {
      const failure = `No preview for "${name}"`;
      const bytes = await keep(join(userData, 'font-previews', `${slug(name)}.ttf`), async () => {
        const encoded = encodeURIComponent(name);
        const css = await bytesAt(`${service.css}/css2?family=${encoded}&text=${encoded}`);
        const url = css && pickTtfUrl(css.toString(), service.css);
        if (!url) throw new Error(failure);
        return fontAt(url, failure);
      });
      return bytes.toString('base64');
    },
  };
}
