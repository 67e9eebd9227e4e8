/*
 * Runs the editor store's look operations and compares what they leave in the captions, the title,
 * the watermark, the music and the picture grade. Small operations go through one table of cases,
 * while whole styles, share codes and exact looks have tests of their own. The store is a single
 * shared object, so it is put back before each test. Pictures and fonts come from a mocked bridge,
 * whose answers arrive later, and the tests that depend on them poll the store instead of reading
 * it once.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { caption0, title0 } from '../../../shared/looks/defaultLooks.ts';
import { IDENTITY_LOOK } from '../../../shared/looks/pictureLook.ts';
import { decodePresets, encodePresets } from '../../../shared/looks/shareCode.ts';
import type { PresetConfig } from '../../../shared/records/looks.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { applyNewProjectLook } from '../../start/applyNewProjectLook.ts';
import type { EditorFields, EditorState } from './editorState.ts';
import { useEditor } from './useEditor.ts';

/**
 * What the mocked bridge answers for a picture's path. A test puts its promise in before it
 * applies the style that asks for it, since a path without an entry gives undefined and no
 * promise.
 */
const pictures = new Map<string, Promise<string | null>>();
// Vitest lifts this call above the imports, so the factory may touch `pictures` only inside the
// function: the map doesn't exist yet while the modules load.
vi.mock('../../../bridge/client.ts', () => ({
  lumvex: () => ({
    imageDataUrl: (path: string) => pictures.get(path),
    // Only `/here.ttf` can be read, and fetching a font by name fails, so a font with another file
    // has no way to arrive.
    readFont: async (file: string) => {
      if (file !== '/here.ttf') throw new Error('no such file');
    },
    ensureFont: async () => {
      throw new Error('offline');
    },
  }),
}));

const editor = () => useEditor.getState();
// `true` replaces the state instead of merging, so no field of an earlier test survives. The
// initial state holds the operations too, which is why it is spread in first.
beforeEach(() => {
  const { getInitialState, setState } = useEditor;
  setState(frozen({ ...getInitialState(), caption: caption0(), title: title0() }), true);
});

/** What was set before, the operation, and what it leaves behind. */
const CASES: [string, Partial<EditorFields>, (state: EditorState) => void, object][] = [
  ['no highlight on a title', {}, (s) => s.setColor('title', 'highlight', '#111111'), { title: title0() }],
  [
    'a highlight on a caption',
    {},
    (s) => s.setColor('caption', 'highlight', '#111111'),
    { caption: { ...caption0(), karaokeHex: '#111111' } },
  ],
  [
    'a channel that the title has',
    { selectedChannel: 'highlight' },
    (s) => s.selectEl('title'),
    { selectedEl: 'title', selectedChannel: 'text' },
  ],
  [
    'a channel that stays',
    { selectedChannel: 'stroke' },
    (s) => s.selectStage('title'),
    { stageSel: 'title', selectedChannel: 'stroke' },
  ],
  [
    'a faint background',
    {},
    (s) => s.setBgOpacity('title', 0.02),
    { title: { bgOn: false, bgOpacity: 0.02 } },
  ],
  ['a background', {}, (s) => s.setBgOpacity('title', 0.03), { title: { bgOn: true } }],
  ['the largest watermark', {}, (s) => s.setWmScale(10), { watermark: { scale: 3 } }],
  ['the smallest watermark', {}, (s) => s.setWmScale(0.1), { watermark: { scale: 0.25 } }],
  ['first music', {}, (s) => s.setMusicTrack('/a.mp3'), { music: { track: '/a.mp3', volume: 0.05 } }],
  [
    'other music',
    { music: { track: '/a.mp3', volume: 0.2 } },
    (s) => s.setMusicTrack('/b.mp3'),
    { music: { track: '/b.mp3', volume: 0.2 } },
  ],
  [
    'a grade by hand',
    { pictureLook: { ...IDENTITY_LOOK, preset: 'pop' } },
    (s) => s.setPictureLook({ exposure: 2 }),
    { pictureLook: { ...IDENTITY_LOOK, exposure: 1.6 } },
  ],
  [
    'a named grade with another backdrop',
    { pictureLook: { ...IDENTITY_LOOK, preset: 'pop' } },
    (s) => s.setPictureLook({ backdrop: { on: true, strength: 0.5, size: 0.3 } }),
    { pictureLook: { preset: 'pop', backdrop: { on: true } } },
  ],
  ['a hidden title', {}, (s) => s.toggleFeature('title', 'enabled'), { title: { enabled: false } }],
  ['no such feature', {}, (s) => s.toggleFeature('wm', 'enabled'), { watermark: { on: true } }],
];
// `before` is merged over the fresh defaults, and `toMatchObject` compares only the fields that a
// case names.
it.each(CASES)('sets %s', (_, before, run, after) => {
  useEditor.setState(frozen(before));
  run(editor());
  expect(editor()).toMatchObject(after);
  // `toMatchObject` passes over surplus keys, so a preset name that was left behind needs its own
  // check. In "a grade by hand", exposure 2 is held to 1.6 and `pop` must be gone.
  if (after && 'pictureLook' in after && !('preset' in (after.pictureLook as object)))
    expect(editor().pictureLook).not.toHaveProperty('preset');
});

// Comparing the whole caption shows that the family and file of the downloaded font went too, not
// just that `font` changed.
it('leaves a downloaded font for a built-in one', () => {
  editor().setGoogleFont('caption', 'Lora', 'lora.ttf');
  editor().setFont('caption', 'poppins');
  expect(editor().caption).toEqual({ ...caption0(), font: 'poppins' });
});

describe('a style', () => {
  // The sizes 40 and 90 are there to be taken over. The title's text and the `enabled: false` of
  // both texts are there to be ignored.
  const style: PresetConfig = frozen({
    style: 'Mine',
    caption: { ...caption0(), enabled: false, size: 40, position: { cx: 0.2, cy: 0.3 } },
    title: { ...title0(), text: 'Theirs', size: 90, enabled: false, position: { cx: 0.4, cy: 0.4 } },
    watermark: { on: false, text: 'x', png: null, position: { cx: 0, cy: 0 }, opacity: 1, scale: 2 },
    music: null,
  });

  it('brings everything but what is said and what shows', () => {
    useEditor.setState(frozen({ music: { track: '/a.mp3', volume: 0.2 }, speakerTracking: false }));
    // A change by hand that the style has to overwrite: afterwards the whole title must equal the
    // default one with size 90.
    editor().setLook('title', { shadow: 'hard' });
    editor().applyPresetConfig(style);
    expect(editor().title).toEqual({ ...title0(), size: 90 });
    expect(editor().caption).toEqual({ ...caption0(), size: 40, position: { cx: 0.2, cy: 0.3 } });
    // The watermark shows although the style has it off, music is taken away by the style's null,
    // and speaker tracking is on again although the style doesn't mention it.
    expect(editor()).toMatchObject({
      style: 'Mine',
      titleLook: 'Mine',
      watermark: { ...style.watermark, on: true },
      music: null,
      speakerTracking: true,
    });
  });

  it.each([
    [false, caption0().position, title0().position],
    [true, style.caption.position, style.title.position],
  ])('applied as a look alone changes texts only; with places: %s', (placement, caption, title) => {
    const { watermark, speakerTracking } = editor();
    editor().applyPresetConfig(style, { lookOnly: true, placement });
    expect(editor()).toMatchObject({
      caption: { size: 40, position: caption },
      title: { size: 90, position: title },
    });
    // `toBe` asks for the very same object, so even an equal copy of the watermark would fail.
    expect(editor().watermark).toBe(watermark);
    expect(editor().speakerTracking).toBe(speakerTracking);
  });

  it('that is none, or says more than a style may, is refused or cleaned', () => {
    const before = editor();
    // A people count of 5 makes the whole style void: the state stays the same object, so nothing
    // was written at all.
    editor().applyPresetConfig({ ...style, peopleCount: 5 as never });
    expect(editor()).toBe(before);
    // Here the style is accepted, and only its bad values give way: the colour becomes `#FFFFFF`
    // and the music ends as null.
    editor().applyPresetConfig({
      ...style,
      caption: { ...style.caption, textHex: 'red;background:url(//x)' },
      music: { track: '/etc/passwd', volume: 1 },
    });
    expect(editor()).toMatchObject({ caption: { textHex: '#FFFFFF' }, music: null });
  });

  it('from another computer keeps only the fonts that this one can have', async () => {
    const fonts = { fontFamily: 'Mine', fontFile: '/here.ttf' };
    editor().applyPresetConfig({
      ...style,
      caption: { ...style.caption, ...fonts, emphasisFontFamily: 'Theirs', emphasisFontFile: '/there.ttf' },
    });
    // The fonts are tried after the style was applied, so the emphasis font is still there at
    // first and goes once its file has failed. The caption's own font, whose file can be read,
    // stays.
    await expect.poll(() => editor().caption).not.toHaveProperty('emphasisFontFamily');
    expect(editor().caption).toMatchObject(fonts);
  });

  it('shows its own watermark picture on the stage, never the one before', async () => {
    const withPicture = (png: string) => ({ ...style, watermark: { ...style.watermark, png } });
    let answerSlow = (_: string) => {};
    // A promise runs its function at once, so `answerSlow` is the real resolver from here on, and
    // the picture stays under way until it is called.
    pictures.set('/slow.png', new Promise((resolve) => (answerSlow = resolve)));
    pictures.set('/new.png', Promise.resolve('data:new'));
    editor().setWatermarkImage('/old.png', 'data:old');
    editor().applyPresetConfig(withPicture('/slow.png'));
    // The old picture goes at once, before the new one has been read.
    expect(editor().wmPreviewUrl).toBeNull();
    editor().applyPresetConfig(withPicture('/new.png'));
    // The answer for `/slow.png` comes when `/new.png` is already chosen, and must not reach the
    // stage.
    answerSlow('data:slow');
    await expect.poll(() => editor().wmPreviewUrl).toBe('data:new');
    // The same picture again keeps its preview without a gap, hence the check without polling.
    editor().applyPresetConfig(withPicture('/new.png'));
    expect(editor().wmPreviewUrl).toBe('data:new');
    pictures.set('/theirs.png', Promise.resolve(null));
    // A picture that answers null is taken out of the watermark itself, not only off the stage.
    editor().applyPresetConfig(withPicture('/theirs.png'));
    await expect.poll(() => editor().watermark.png).toBeNull();
  });

  it('from a hostile share code changes the look, within its limits, and nothing else', () => {
    const breakOut = 'red;} body {display:none';
    // Without `bgHex`, and with a colour and a font name that can't be used, the caption falls
    // back to its defaults for these, while size 1e9 is cut to 120.
    const { bgHex: _, ...caption } = { ...style.caption, textHex: breakOut, fontFamily: '"; x', size: 1e9 };
    const config = {
      ...{ ...style, caption, title: { tiltDeg: breakOut, text: 'Theirs' } },
      watermark: { png: '//host/logo.png', text: {}, scale: 1e9 },
      music: { track: '/etc/passwd' },
      ...{ clips: [{ path: '/etc/passwd' }], outputDir: '/etc', applyPresetConfig: null },
    };
    const [shared] = decodePresets(encodePresets([{ name: 'x', config: config as never }]))!;
    const before = editor();
    editor().applyPresetConfig(shared!.config);
    // The whole state is compared, so the clips, the output folder and the null in place of an
    // operation would show if they had come through. The watermark's scale of 1e9 ends at 3, and
    // its text, which is an object, as an empty string.
    expect(editor()).toEqual({
      ...before,
      ...{ style: 'Mine', titleLook: 'Mine' },
      caption: { ...caption0(), size: 120, position: style.caption.position },
      watermark: { ...before.watermark, text: '', scale: 3 },
    });
  });
});

it('hands out the look as a copy, and takes it back whole', () => {
  editor().setCaption({ size: 33 });
  const look = editor().getLook();
  expect(look.titleLook).toBe('Anton');
  // Writing to the copy must not reach the store, whose caption keeps size 33.
  look.caption.size = 99;
  expect(editor().caption.size).toBe(33);
  applyNewProjectLook();
  expect(editor()).toMatchObject({ style: 'Studio', titleLook: 'Studio' });
  // Beyond what a look from outside may hold: one of our own comes back as it was.
  look.caption.strokeWidth = 999;
  // Unlike `applyPresetConfig`, this sets no limits: the stroke width of 999 and the size of 99
  // both come back.
  editor().applyLookExact(look);
  expect(editor().getLook()).toEqual(look);
});
