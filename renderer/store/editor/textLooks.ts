/*
 * Turns edits of the caption, title and watermark looks into patches of the editor state. Edits
 * that may have to reach the look of a mode other than the open one go through restyle to
 * changeLookLate, while the rest call set on the present state. In both cases the new look is
 * worked out inside a callback from the state passed to it, so an edit builds on the look of that
 * moment and not on a copy read earlier.
 */
import { patched } from '../../../shared/general/patched.ts';
import type {
  CaptionAnim,
  CaptionLook,
  Position,
  PresetFontKey,
  ProjectLook,
  TextLook,
  TitleLook,
  WatermarkLook,
} from '../../../shared/records/looks.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { type ColourChannel, channelKey, TITLE_CHANNELS } from '../../lib/looks/colourChannels.ts';
import { titleWithLook } from '../../lib/looks/withLook.ts';
import type { OverlayElement } from '../../lib/stage/overlayElements.ts';
import type { GetEditor, SetEditor } from './editorState.ts';
import { changeLookLate } from './lookDoor.ts';

/** Operations do nothing for an element that lacks the field they change. */
export interface TextLookOperations {
  setColor(element: OverlayElement, channel: ColourChannel, hex: string): void;
  /** `mode` for a change that was waited for, and belongs to the look of that mode. */
  setLook(element: OverlayElement, patch: Partial<CaptionLook & TitleLook>, mode?: ProjectMode): void;
  setCaption(patch: Partial<CaptionLook>): void;
  setFont(element: OverlayElement, font: PresetFontKey): void;
  /** A downloaded or imported font. */
  setGoogleFont(element: OverlayElement, family: string, file: string, mode?: ProjectMode): void;
  setSize(element: OverlayElement, size: number): void;
  setStrokeWidth(element: OverlayElement, width: number): void;
  setBgOpacity(element: OverlayElement, opacity: number): void;
  setAnim(anim: CaptionAnim): void;
  setEmojiOn(on: boolean): void;
  setPosition(element: OverlayElement, position: Position): void;
  toggleFeature(element: OverlayElement, feature: string): void;
  applyTitleLook(look: { name: string; title: Partial<TitleLook>; placement?: boolean }): void;
}

const FIELD = { caption: 'caption', title: 'title', wm: 'watermark' } as const;

type Placed = CaptionLook | TitleLook | WatermarkLook;

/**
 * Features arrive as plain strings, so this list is what keeps a toggle from adding a field that
 * the element doesn't have.
 */
const FEATURES: Readonly<Record<OverlayElement, readonly string[]>> = {
  caption: ['karaoke', 'strokeOn', 'bgOn'],
  title: ['enabled', 'strokeOn', 'bgOn'],
  wm: ['on'],
};

/** Below this a background can't be seen. */
const MIN_BG_OPACITY = 0.02;

/**
 * Returns an empty patch for the watermark, which has no text look: setSize('wm', 40) ends here
 * and changes nothing.
 */
const restyled = (
  state: Pick<ProjectLook, 'caption' | 'title'>,
  element: OverlayElement,
  change: (look: TextLook) => TextLook,
): Partial<Pick<ProjectLook, 'caption' | 'title'>> => {
  if (element === 'caption') return { caption: change(state.caption) as CaptionLook };
  return element === 'title' ? { title: change(state.title) as TitleLook } : {};
};

export function textLookOperations(set: SetEditor, get: GetEditor): TextLookOperations {
  // The default mode is read at each call, also when undefined is passed, so callers can hand on
  // an optional mode unchecked.
  const restyle = (element: OverlayElement, patch: Partial<TextLook>, mode = get().mode): void =>
    changeLookLate(set, mode, (state) => restyled(state, element, (look) => patched(look, patch)));
  const setCaption = (patch: Partial<CaptionLook>): void =>
    set(({ caption }) => ({ caption: patched(caption, patch) }));

  return {
    setColor(element, channel, hex) {
      // Only the title is checked here, as it has fewer channels than the caption; the watermark
      // is turned away in restyled.
      if (element === 'title' && !TITLE_CHANNELS.includes(channel)) return;
      restyle(element, { [channelKey(channel)]: hex });
    },
    setLook: (element, patch, mode) => restyle(element === 'caption' ? 'caption' : 'title', patch, mode),
    setCaption,
    // The family and file of a downloaded font are taken out, since patching in the new key alone
    // would leave them beside it.
    setFont: (element, font) =>
      set((state) =>
        restyled(state, element, ({ fontFamily: _, fontFile: __, ...look }) => ({ ...look, font })),
      ),
    setGoogleFont: (element, fontFamily, fontFile, mode) => restyle(element, { fontFamily, fontFile }, mode),
    setSize: (element, size) => restyle(element, { size }),
    setStrokeWidth: (element, strokeWidth) => restyle(element, { strokeWidth, strokeOn: true }),
    // The opacity is kept even when it turns the background off: 0.02 gives bgOn false, 0.03 gives
    // true.
    setBgOpacity: (element, bgOpacity) => restyle(element, { bgOpacity, bgOn: bgOpacity > MIN_BG_OPACITY }),
    setAnim: (anim) => setCaption({ anim }),
    setEmojiOn: (emojiOn) => setCaption({ emojiOn }),
    // Goes through FIELD and not restyled, because the watermark has a position too.
    setPosition: (element, position) =>
      set((state) => ({ [FIELD[element]]: patched<Placed>(state[FIELD[element]], { position }) })),
    toggleFeature: (element, feature) =>
      set((state) => {
        // Without this, toggling strokeOn on the watermark would negate undefined and store
        // strokeOn: true there.
        if (!FEATURES[element].includes(feature)) return {};
        const look: object = state[FIELD[element]];
        return { [FIELD[element]]: { ...look, [feature]: !look[feature as keyof typeof look] } };
      }),
    applyTitleLook: ({ name, title, placement = false }) =>
      set((state) => ({ title: titleWithLook(state.title, title, placement), titleLook: name })),
  };
}
