import { create } from 'zustand';
import type { Span } from '../../shared/records/time.ts';
import type { PreviewWord } from '../../shared/records/words.ts';
import type { PreviewEntry } from '../lib/clips/previewEntry.ts';
import { patched } from '../lib/patched.ts';
import { without } from '../lib/without.ts';

/** A caption preview as saved work or another mode hands it over. */
export type KnownPreview = Pick<PreviewEntry, 'words' | 'title' | 'paid' | 'verbatim' | 'fillerWords'>;

type Entries = Readonly<Record<string, PreviewEntry>>;

interface PreviewState {
  /** By clip id. */
  byClip: Entries;
  /** Takes over a transcript that this account has paid for. */
  seed(clipId: string, known: { words: readonly PreviewWord[]; title: string; window: Span }): void;
  restore(clipId: string, known: KnownPreview): void;
  /** All clips of a project at once: each write draws the screens again. */
  restoreAll(known: ReadonlyMap<string, KnownPreview>): void;
  markPaid(clipId: string, window: Span): void;
  clear(...clipIds: readonly string[]): void;
}

const bounds = ({ start, end }: Span): Span => ({ start, end });

const ready = ({ words, title, paid, verbatim, fillerWords }: KnownPreview): PreviewEntry => ({
  status: 'ready',
  words,
  title,
  ...(paid && { paid: bounds(paid) }),
  ...(verbatim && { verbatim }),
  ...(fillerWords && { fillerWords }),
});

/** The transcript and title of each clip, before anything is exported. */
export const usePreview = create<PreviewState>((set, get) => {
  const change = (edit: (byClip: Entries) => Entries): void =>
    set((state) => patched(state, { byClip: edit(state.byClip) }));
  return {
    byClip: {},
    seed: (clipId, { words, title, window }) => get().restore(clipId, { words, title, paid: window }),
    restore: (clipId, known) => change((byClip) => ({ ...byClip, [clipId]: ready(known) })),
    restoreAll: (known) =>
      change((byClip) => ({
        ...byClip,
        ...Object.fromEntries(Array.from(known, ([clipId, preview]) => [clipId, ready(preview)])),
      })),
    markPaid: (clipId, window) =>
      change((byClip) => {
        const entry = byClip[clipId];
        if (entry?.status !== 'ready' || entry.paid) return byClip;
        return { ...byClip, [clipId]: { ...entry, paid: bounds(window) } };
      }),
    clear: (...clipIds) => change((byClip) => without(byClip, clipIds)),
  };
});
