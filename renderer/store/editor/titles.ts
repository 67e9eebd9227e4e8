import { patched } from '../../../shared/general/patched.ts';
import type { TitleIntensity, TitleLook, TitleMode } from '../../../shared/records/looks.ts';
import { changeClip } from '../../lib/queue/clipEdit.ts';
import type { QueueClip, TitleContent } from '../../lib/queue/queueClip.ts';
import type { OverlayElement } from '../../lib/stage/overlayElements.ts';
import type { EditorFields, GetEditor, SetEditor } from './editorState.ts';
import { selectedClip } from './queue.ts';

export interface TitleOperations {
  setText(element: OverlayElement, text: string): void;
  /** Takes over what was typed in place of the title that was shown. */
  commitTitleEdit(typed: string, shown: string): void;
  setTitleMode(mode: TitleMode): void;
  setTitleIntensity(intensity: TitleIntensity): void;
  /** The title that a clip is exported with: its own words in the look of the shared one. */
  titleFor(clipId: string, shared?: TitleLook): TitleLook;
}

type TitleHolder = Pick<EditorFields, 'mode' | 'queue' | 'selectedClipId' | 'title'>;

/** The clip whose own title is edited: the selected one while Edit is open, else none. */
const titleOwner = (state: TitleHolder): QueueClip | null =>
  state.mode === 'edit' ? selectedClip(state) : null;

export const selectOwnTitle = (state: TitleHolder): TitleContent | null => titleOwner(state)?.title ?? null;

/** The shared title, overridden by the clip's own content. */
export function mergeTitle(shared: TitleLook, own: TitleContent | null | undefined): TitleLook {
  if (!own) return shared;
  const { text = shared.text, mode = shared.mode, intensity = shared.intensity } = own;
  return patched(shared, { text, mode, intensity });
}

/** Changes the title where it belongs: in the selected clip, or in the look that all share. */
function editTitle(state: TitleHolder, patch: TitleContent): Partial<EditorFields> {
  const owner = titleOwner(state);
  if (!owner) return { title: patched(state.title, patch) };
  return {
    queue: changeClip(state.queue, owner.id, (clip) =>
      patched(clip, { title: patched(clip.title ?? {}, patch) }),
    ),
  };
}

export const titleOperations = (set: SetEditor, get: GetEditor): TitleOperations => ({
  setText: (element, text) =>
    set((state) => {
      if (element === 'title') return editTitle(state, { text });
      return element === 'wm' ? { watermark: patched(state.watermark, { text }) } : {};
    }),
  commitTitleEdit: (typed, shown) =>
    set((state) => (typed === shown ? {} : editTitle(state, { text: typed, mode: 'user' }))),
  setTitleMode: (mode) => set((state) => editTitle(state, { mode })),
  setTitleIntensity: (intensity) => set((state) => editTitle(state, { intensity })),
  titleFor: (clipId, shared = get().title) =>
    mergeTitle(shared, get().queue.find(({ id }) => id === clipId)?.title),
});
