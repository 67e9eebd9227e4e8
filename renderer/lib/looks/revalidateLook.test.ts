/*
 * Opens looks on a make-believe machine and checks what survives, what is dropped and which
 * notices come. A fresh `io` for each test keeps the call counts apart, and `look` fills in
 * defaults, so that a test names only what it changes.
 */
import { expect, test, vi } from 'vitest';
import { caption0, title0, wm0 } from '../../../shared/looks/defaultLooks.ts';
import { IDENTITY_LOOK } from '../../../shared/looks/pictureLook.ts';
import type { ProjectLook } from '../../../shared/records/looks.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import {
  type LookIo,
  NOTICE_FONTS,
  NOTICE_MUSIC,
  NOTICE_WATERMARK,
  revalidateLook,
} from './revalidateLook.ts';

/** A machine that holds a song, a logo and the font "Lora"; the web-font service has "Oswald". */
const io = () => ({
  mediaStat: vi.fn(async ([path]: string[]) => [{ exists: path === '/song.mp3', size: 1 }]),
  imageDataUrl: vi.fn(async (path: string) => (path === '/logo.png' ? 'data:logo' : null)),
  loadFont: vi.fn(async (family: string) => {
    if (family !== 'Oswald') throw new Error('none');
    return { fontName: 'Oswald', file: '/fonts/Oswald.ttf' };
  }),
  fontAllowed: vi.fn(async (file: string) => file === '/fonts/Lora.ttf'),
});
/**
 * A patch replaces a whole part, which is why the tests spread the defaults into it.
 */
const look = (patch: Partial<ProjectLook>) =>
  frozen({
    caption: caption0(),
    title: title0(),
    watermark: wm0(),
    pictureLook: IDENTITY_LOOK,
    music: null,
    ...patch,
  } as ProjectLook);
const open = (patch: Partial<ProjectLook>, machine: LookIo = io()) => revalidateLook(look(patch), machine);

test('what this machine has stays', async () => {
  const usable = {
    music: { track: '/song.mp3', volume: 0.1 },
    watermark: { ...wm0(), png: '/logo.png' },
    caption: { ...caption0(), fontFamily: 'Lora', fontFile: '/fonts/Lora.ttf' },
    title: { ...title0(), emphasisFontFamily: 'Arial' },
  };
  // "Arial" comes without a font file, so it stays without a question to the host or the web-font
  // service.
  expect(await open(usable)).toEqual({ look: look(usable), wmPreviewUrl: 'data:logo', notices: [] });
});

// Two fonts are lost here, one for want of its file and one over its name, yet a single notice
// tells of them. The name with a quote goes although its file is readable, and the colour "red"
// turns back to the default without a notice.
test('what it lacks goes, and the user is told once for each kind', async () => {
  const machine = io();
  const { look: opened, notices } = await open(
    {
      music: { track: '/song.flac', volume: 0.1 },
      watermark: { ...wm0(), png: '\\\\host\\logo.png' },
      caption: { ...caption0(), textHex: 'red', fontFamily: 'Mine', fontFile: '/x/Mine.ttf' },
      title: { ...title0(), fontFamily: 'A"B', fontFile: '/fonts/Lora.ttf' },
    },
    machine,
  );
  expect(opened).toEqual(look({}));
  expect(notices).toEqual([NOTICE_MUSIC, NOTICE_WATERMARK, NOTICE_FONTS]);
  // The network path is dropped before the host is asked. The notice still comes, because the loss
  // is judged by the look as saved.
  expect(machine.imageDataUrl).not.toHaveBeenCalled();
});

test('a web font is fetched again, once for the caption and the title', async () => {
  const machine = io();
  const away = { fontFamily: 'Oswald', fontFile: '/elsewhere/Oswald.ttf' };
  const answer = await open(
    { caption: { ...caption0(), ...away }, title: { ...title0(), ...away } },
    machine,
  );
  expect(answer.look.caption).toMatchObject({ fontFamily: 'Oswald', fontFile: '/fonts/Oswald.ttf' });
  expect(answer.look.title.fontFile).toBe('/fonts/Oswald.ttf');
  expect(answer.notices).toEqual([]);
  // Both texts share one request, kept by family name.
  expect(machine.loadFont).toHaveBeenCalledTimes(1);
});
