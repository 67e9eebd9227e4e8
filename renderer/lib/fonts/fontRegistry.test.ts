import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const host = { presetFonts: vi.fn(), ensureFont: vi.fn(), readFont: vi.fn(), previewFont: vi.fn() };
vi.mock('../../../bridge/client.ts', () => ({ lumvex: () => host }));

const FONT = btoa('font');
const BROKEN = btoa('broken');
let faces: string[];
let registry: typeof import('./fontRegistry.ts');

class Face {
  readonly name: string;
  readonly #bytes: ArrayBuffer;
  constructor(family: string, bytes: ArrayBuffer, descriptors: object) {
    this.name = [family, ...Object.values(descriptors)].join(' ');
    this.#bytes = bytes;
  }
  async load() {
    if (new TextDecoder().decode(this.#bytes) !== 'font') throw new Error('no font');
  }
}

beforeEach(async () => {
  faces = [];
  vi.stubGlobal('FontFace', Face);
  vi.stubGlobal('document', { fonts: { add: ({ name }: Face) => faces.push(name) } });
  vi.resetAllMocks();
  vi.resetModules();
  registry = await import('./fontRegistry.ts');
});
afterEach(() => vi.unstubAllGlobals());

test('a preset font that is missing or broken costs no other its faces', async () => {
  host.presetFonts.mockResolvedValue([
    { file: 'Montserrat-ExtraBold.ttf', dataBase64: FONT },
    { file: 'Anton-Regular.ttf', dataBase64: BROKEN },
    { file: 'DMSerifDisplay-Italic.ttf', dataBase64: FONT },
    { file: 'Montserrat-Black.ttf', dataBase64: FONT },
  ]);
  await registry.ensurePresetFonts();
  expect(faces.sort()).toEqual([
    'DM Serif Display 400 italic',
    'Montserrat 800',
    'Montserrat 900',
    'Montserrat Black',
    'Montserrat ExtraBold',
  ]);
});

test('a look’s font is read until it has loaded, and never after', async () => {
  host.readFont.mockResolvedValueOnce(BROKEN).mockResolvedValue(FONT);
  for (let time = 0; time < 3; time++) await registry.ensureFontLoaded('Lora', '/lora.ttf');
  host.ensureFont.mockResolvedValue({ fontName: 'Oswald', file: '/oswald.ttf', dataBase64: FONT });
  const { fontName, file } = await registry.loadGoogleFont('Oswald');
  await registry.ensureFontLoaded(fontName, file);
  expect(faces).toEqual(['Lora', 'Oswald']);
  expect(host.readFont).toHaveBeenCalledTimes(2);
});

test('previews load a few at a time in the order of asking, and one that failed is not asked for again', async () => {
  const families = [...'ABCDEFGHIJ'];
  let underWay = 0;
  let most = 0;
  host.previewFont.mockImplementation(async (family) => {
    most = Math.max(most, ++underWay);
    await new Promise((resolve) => setImmediate(resolve));
    underWay--;
    return family < 'F' ? BROKEN : FONT;
  });
  const loadAll = () => Promise.all(families.map(registry.loadFontPreview));
  const usable = families.map((family) => family >= 'F');
  expect([await loadAll(), await loadAll()]).toEqual([usable, usable]);
  expect(host.previewFont.mock.calls.flat()).toEqual(families);
  expect(most).toBe(4);
});
