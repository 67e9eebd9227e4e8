import { lumvex } from '../../../bridge/client.ts';
import { DEFAULT_PEOPLE_COUNT, DEFAULT_TRACKING_MODE } from '../../../shared/job/jobDefaults.ts';
import { knownText } from '../../../shared/looks/knownText.ts';
import { PROJECT_LOOK_KEYS } from '../../../shared/looks/lookKeys.ts';
import { isPresetConfig } from '../../../shared/looks/presetConfig.ts';
import { withKnownLook } from '../../../shared/looks/safeLooks.ts';
import type { PresetConfig, ProjectLook } from '../../../shared/records/looks.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { lookIo } from '../../lib/looks/lookIo.ts';
import { mediaExists, NOTICE_FONTS, NOTICE_MUSIC, NOTICE_WATERMARK } from '../../lib/looks/revalidateLook.ts';
import { usableFonts, withFetchedFonts } from '../../lib/looks/usableFonts.ts';
import { captionWithLook, titleWithLook } from '../../lib/looks/withLook.ts';
import { showToast } from '../shell/toast.ts';
import type { EditorFields, GetEditor, SetEditor } from './editorState.ts';
import { changeLookLate } from './lookDoor.ts';
import { readWatermarkPreview } from './watermark.ts';

interface ApplyOptions {
  /** Built-in looks change how the text looks, and nothing else. */
  lookOnly?: boolean;
  /** The look also says where its text stands. */
  placement?: boolean;
}

export interface StyleOperations {
  /** The present look as a style. */
  snapshot(): PresetConfig;
  /** Applies a style from anywhere; what is no style changes nothing. Never shows or hides an overlay. */
  applyPresetConfig(config: PresetConfig, options?: ApplyOptions): void;
  /** A copy of the whole look, as a mode's project keeps it. */
  getLook(): ProjectLook;
  applyLookExact(look: ProjectLook): void;
}

/** What a saved style brings besides its text looks. */
const broughtAlong = (state: EditorFields, config: PresetConfig): Partial<EditorFields> => ({
  caption: captionWithLook(state.caption, config.caption, true),
  watermark: { ...config.watermark, on: state.watermark.on },
  music: config.music,
  speakerTracking: config.speakerTracking ?? true,
  trackingMode: config.trackingMode ?? DEFAULT_TRACKING_MODE,
  peopleCount: config.peopleCount ?? DEFAULT_PEOPLE_COUNT,
});

/** A style made on another computer names font files of that one. Returns whether a font had to be dropped. */
async function fetchFonts(set: SetEditor, get: GetEditor): Promise<boolean> {
  const { mode, caption, title } = get();
  const usable = await usableFonts({ caption, title }, lookIo);
  if (usable.caption === caption && usable.title === title) return false;
  changeLookLate(set, mode, (look) => ({
    caption: withFetchedFonts(look.caption, caption, usable.caption),
    title: withFetchedFonts(look.title, title, usable.title),
  }));
  return usable.failed;
}

/** Every export would fail over music that isn't on this computer. Returns whether it had to be dropped. */
async function dropMissingMusic(set: SetEditor, mode: ProjectMode, track: string): Promise<boolean> {
  if (await mediaExists(track, lumvex())) return false;
  let isLost = false;
  changeLookLate(set, mode, ({ music }) => {
    isLost = music?.track === track;
    return isLost ? { music: null } : {};
  });
  return isLost;
}

/** Loads the files that an applied style names, drops those that aren't here, and says which. */
async function loadStyleFiles(set: SetEditor, get: GetEditor, config: PresetConfig): Promise<void> {
  const { mode, music, watermark, wmPreviewUrl } = get();
  // A path that could never be valid here was already dropped when the style was applied.
  const [lostMusic, lostPicture, lostFont] = await Promise.all([
    music ? dropMissingMusic(set, mode, music.track) : config.music !== null,
    watermark.png ? wmPreviewUrl === null && readWatermarkPreview(set, get) : Boolean(config.watermark.png),
    fetchFonts(set, get),
  ]);
  const notices = [lostMusic && NOTICE_MUSIC, lostPicture && NOTICE_WATERMARK, lostFont && NOTICE_FONTS];
  if (notices.some(Boolean)) showToast(notices.filter(Boolean).join(' '), { tone: 'warn' });
}

export const styleOperations = (set: SetEditor, get: GetEditor): StyleOperations => ({
  snapshot() {
    const { style, caption, title, watermark, music, speakerTracking, trackingMode, peopleCount, titleLook } =
      get();
    return {
      style,
      caption,
      title,
      watermark,
      voiceover: false,
      music,
      speakerTracking,
      trackingMode,
      peopleCount,
      ...(titleLook !== undefined && { titleLook }),
    };
  },

  applyPresetConfig(config, { lookOnly = false, placement = false } = {}) {
    if (!isPresetConfig(config)) return;
    const known = withKnownLook(config);
    const places = lookOnly && placement;
    const { png } = get().watermark;
    set((state) => ({
      style: known.style,
      titleLook: known.titleLook ?? known.style,
      title: titleWithLook(state.title, known.title, places),
      ...(lookOnly
        ? { caption: captionWithLook(state.caption, known.caption, places) }
        : broughtAlong(state, known)),
    }));
    if (get().watermark.png !== png) set({ wmPreviewUrl: null });
    void (lookOnly ? fetchFonts(set, get) : loadStyleFiles(set, get, config));
  },

  getLook() {
    const state = get();
    const look = Object.fromEntries(PROJECT_LOOK_KEYS.map((key) => [key, state[key]]));
    return structuredClone({ ...look, titleLook: state.titleLook ?? state.style }) as ProjectLook;
  },

  applyLookExact(look) {
    const copy = structuredClone(look);
    const whole = {
      ...copy,
      ...knownText(copy.caption, copy.title),
      titleLook: copy.titleLook ?? copy.style,
    };
    set(Object.fromEntries(PROJECT_LOOK_KEYS.map((key) => [key, whole[key]])));
  },
});
