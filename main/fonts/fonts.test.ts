/*
 * Tests how fonts are listed, downloaded, previewed, imported and read back, with a real font file
 * and a small local HTTP server in place of the font service. Each test has its own data folder
 * and server, changes the table of answers to make the service fail or differ, and reads from the
 * list of requests what was really fetched. Opening the web fonts again over the same folder
 * stands for a later launch that finds what an earlier one kept.
 */
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { readFamilyName } from './fontFile.ts';
import { importFontFile, readFontFile, readPresetFonts } from './localFonts.ts';
import { createWebFonts, FALLBACK_FONTS, slug } from './webFonts.ts';

/**
 * Relative to the working directory, so the tests have to start where node_modules lies.
 */
const ANTON = 'node_modules/@expo-google-fonts/anton/400Regular/Anton_400Regular.ttf';
const anton = readFileSync(ANTON);

let userData: string;
let server: Server;
let origin: string;
/** What the small font service answers, by path without its query; every request is remembered. */
let answers: Record<string, { status?: number; body: string | Buffer; stalls?: true }>;
let asked: string[];

beforeEach(async () => {
  userData = mkdtempSync(join(tmpdir(), 'tessary-fonts-'));
  asked = [];
  server = createServer((request, response) => {
    asked.push(request.url ?? '');
    // A path without an entry gets a 404, so an empty table makes the whole service fail.
    const answer = answers[(request.url ?? '').split('?')[0] ?? ''];
    response.writeHead(answer ? (answer.status ?? 200) : 404);
    // Sends the beginning and never ends the response, so only the client's timeout can finish the
    // request.
    if (answer?.stalls) response.write(answer.body);
    else response.end(answer?.body);
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system choose a free one, which is known only once the server listens; the
  // origin and the answers that contain it must come after this.
  await new Promise((resolve) => server.once('listening', resolve));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  // The catalogue has a line before its JSON that must be skipped, and one family without a
  // category. /css2 refuses, so downloads fall back to /css, where the woff2 address comes first
  // and must be passed over.
  answers = {
    '/metadata/fonts': {
      body: `)]}'\n${JSON.stringify({ familyMetadataList: [{ family: 'Zilla', category: 'Serif' }, { family: 'Anton' }] })}`,
    },
    '/css': {
      body: `src: url(${origin}/a.woff2) format('woff2'), url(${origin}/anton.ttf) format('truetype')`,
    },
    '/css2': { status: 400, body: '' },
    '/anton.ttf': { body: anton },
  };
});

afterEach(() => {
  server.close();
  // close() alone only stops new connections; a stalled answer would keep its own open.
  server.closeAllConnections();
  rmSync(userData, { recursive: true, force: true });
});

const open = (timeoutMs = 60_000) => createWebFonts(userData, { catalogue: origin, css: origin, timeoutMs });

it('lists the catalogue, then the stored one, then the built-in one', async () => {
  // Sorted by family, unlike the service's answer, and with an empty text for the missing
  // category.
  const list = [
    { family: 'Anton', category: '' },
    { family: 'Zilla', category: 'Serif' },
  ];
  expect(await open().listGoogleFonts()).toEqual(list);
  answers = {};
  expect(await open().listGoogleFonts()).toEqual(list);
  // Takes away the stored catalogue as well, which leaves only the built-in list.
  rmSync(join(userData, 'fonts'), { recursive: true });
  expect(await open().listGoogleFonts()).toEqual(FALLBACK_FONTS);
});

it('downloads a family once, by the second kind of request when the first is refused', async () => {
  const fonts = open();
  // Two calls at once share one download, and the later launch uses the kept file, so the font is
  // requested once in all.
  const [first, second] = await Promise.all([
    fonts.ensureGoogleFont('Anton'),
    fonts.ensureGoogleFont('Anton'),
  ]);
  expect(first).toEqual(second);
  expect(first).toMatchObject({ fontName: 'Anton', file: join(userData, 'fonts/google/Anton.ttf') });
  await open().ensureGoogleFont('Anton');
  expect(asked.filter((url) => url === '/anton.ttf')).toHaveLength(1);
});

it('never keeps a broken download, and fetches again over a broken kept file', async () => {
  const file = join(userData, 'fonts/google/Anton.ttf');
  // The signature is intact, but tables that lie beyond the first 5000 bytes give the cut file
  // away.
  answers['/anton.ttf'] = { body: anton.subarray(0, 5000) };
  await expect(open().ensureGoogleFont('Anton')).rejects.toThrow('Could not download "Anton"');
  expect(existsSync(file)).toBe(false);
  mkdirSync(join(file, '..'), { recursive: true });
  // A page saved under the font's name: its mere existence mustn't count as having the font.
  writeFileSync(file, '<html>');
  answers['/anton.ttf'] = { body: anton };
  expect((await open().ensureGoogleFont('Anton')).fontName).toBe('Anton');
  expect(readFileSync(file).equals(anton)).toBe(true);
});

it('tells why a family can’t be had', async () => {
  // The second address does end in .ttf but lies on another origin than the service, and it isn't
  // taken.
  answers['/css'] = { body: 'url(https://x/a.woff2) url(http://127.0.0.1:1/a.ttf)' };
  await expect(open().ensureGoogleFont('Lob ster')).rejects.toThrow(
    'Couldn\'t load "Lob ster" — it has no TrueType file.',
  );
  await expect(open().ensureFontPreview('Lobster')).rejects.toThrow('No preview for "Lobster"');
});

it('asks for a preview with the letters of the name alone, once, and keeps it outside the font cache', async () => {
  answers['/css2'] = { body: `src: url("${origin}/anton.ttf")` };
  expect(await open().ensureFontPreview('A & B')).toBe(anton.toString('base64'));
  await open().ensureFontPreview('A & B');
  // Two requests for two launches: the second preview comes from the disk. The "&" has to be
  // encoded, or it would split the query.
  expect(asked).toEqual(['/css2?family=A%20%26%20B&text=A%20%26%20B', '/anton.ttf']);
  expect(() => readFontFile(userData, join(userData, 'font-previews/A-B.ttf'))).toThrow('refused');
});

it.each([
  ['is not there', () => void server.close(), 60_000],
  [
    'never finishes an answer',
    () => {
      for (const path of Object.keys(answers)) answers[path] = { body: '{', stalls: true };
    },
    20,
  ],
])('works with what it has when the service %s', async (_, cutOff, timeoutMs) => {
  // Fetched while the service still answers; this kept file is what must go on working after the
  // cut.
  const kept = await open().ensureGoogleFont('Anton');
  cutOff();
  // Otherwise a later request could travel over a connection that is still open.
  server.closeAllConnections();
  const fonts = open(timeoutMs);
  expect(await fonts.listGoogleFonts()).toEqual(FALLBACK_FONTS);
  expect(await fonts.ensureGoogleFont('Anton')).toEqual(kept);
  await expect(fonts.ensureGoogleFont('Lora')).rejects.toThrow(
    'Couldn\'t load "Lora" — the font service could not be reached.',
  );
  await expect(fonts.ensureFontPreview('Lora')).rejects.toThrow('No preview for "Lora"');
});

it('gives families without ASCII letters names of their own', () => {
  expect(slug('Open Sans')).toBe('Open-Sans');
  // Were the characters merely replaced, both names of a pair would become the same, and one
  // family's file would stand for the other's.
  expect(new Set(['明朝', '楷体', '明朝 2', '楷体 2'].map(slug)).size).toBe(4);
});

it('imports a file once, under its own family name, and reads only what it keeps', () => {
  const copy = join(userData, 'my font.OTF');
  copyFileSync(ANTON, copy);
  const font = importFontFile(userData, ANTON);
  // The same bytes under another name and extension give the same font, not a second one.
  expect(importFontFile(userData, copy)).toEqual(font);
  expect(font.family).toBe('Anton');
  expect(readFontFile(userData, font.file)).toBe(font.dataBase64);
  expect(() => readFontFile(userData, copy)).toThrow('refused: outside font cache');
  expect(() => readFontFile(userData, join(userData, 'fonts/../my font.OTF'))).toThrow('refused');
  const nameless = join(userData, 'My "own".ttc');
  // Twelve bytes are the least that isFont accepts, and a collection's signature spares it the
  // table check. No name can be read from them, so the file's own name serves, with each quote
  // turned into "_".
  writeFileSync(nameless, 'ttcf00000000');
  expect(importFontFile(userData, nameless).fontName).toBe('My _own_');
  writeFileSync(copy, 'text');
  expect(() => importFontFile(userData, copy)).toThrow("isn't a font");
});

// Name id 16 scores 2 or 3 and id 1 at most 1, so the typographic name wins wherever it stands in
// the table.
it('takes the typographic family name of a font that has one', () => {
  const black = 'node_modules/@expo-google-fonts/inter/900Black/Inter_900Black.ttf';
  expect(readFamilyName(readFileSync(black))).toMatch(/^Inter/);
  expect(readFamilyName(Buffer.from('ttcf00000000'))).toBeNull();
});

it('leaves out preset fonts that are missing', async () => {
  mkdirSync(join(userData, 'fonts'));
  // Only one preset is put in place; the others must be left out without failing the whole list.
  copyFileSync(ANTON, join(userData, 'fonts/Anton-Regular.ttf'));
  expect((await readPresetFonts(userData)).map(({ file }) => file)).toEqual(['Anton-Regular.ttf']);
});
