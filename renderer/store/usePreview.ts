import { create } from 'zustand';
import type { Span } from '../../shared/records/time.ts';
import type { PreviewWord } from '../../shared/records/words.ts';
import type { PreviewEntry } from '../lib/clips/previewEntry.ts';

/** A caption preview as saved work or another mode hands it over. */
export type KnownPreview = Pick<PreviewEntry, 'words' | 'title' | 'paid' | 'verbatim' | 'fillerWords'>;

interface PreviewState {
  /** By clip id. */
  byClip: Readonly<Record<string, PreviewEntry>>;
  /** Takes over a transcript that this account has paid for. */
  seed(clipId: string, known: { words: readonly PreviewWord[]; title: string; window: Span }): void;
  restore(clipId: string, known: KnownPreview): void;
  markPaid(clipId: string, window: Span): void;
  clear(clipId: string): void;
}

const bounds = ({ start, end }: Span): Span => ({ start, end });

/** The transcript and title of each clip, before anything is exported. */
export const usePreview = create<PreviewState>((set) => {
  const write = (clipId: string, entry: PreviewEntry): void =>
    set(({ byClip }) => ({ byClip: { ...byClip, [clipId]: entry } }));
  return {
    byClip: {},
    seed: (clipId, { words, title, window }) =>
      write(clipId, { status: 'ready', words, title, paid: bounds(window) }),
    restore: (clipId, { words, title, paid, verbatim, fillerWords }) =>
      write(clipId, {
        status: 'ready',
        words,
        title,
        ...(paid && { paid: bounds(paid) }),
        ...(verbatim && { verbatim }),
        ...(fillerWords && { fillerWords }),
      }),
    markPaid: (clipId, window) =>
      set((state) => {
        const entry = state.byClip[clipId];
        if (entry?.status !== 'ready' || entry.paid) return state;
        return { byClip: { ...state.byClip, [clipId]: { ...entry, paid: bounds(window) } } };
      }),
    clear: (clipId) =>
      set((state) => {
        if (!(clipId in state.byClip)) return state;
        const { [clipId]: _, ...byClip } = state.byClip;
        return { byClip };
      }),
  };
});
