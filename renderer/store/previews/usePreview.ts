import { create } from 'zustand';
import { lumvex } from '../../../bridge/client.ts';
import { omitUndefined } from '../../../shared/general/omitUndefined.ts';
import { patched } from '../../../shared/general/patched.ts';
import { without } from '../../../shared/general/without.ts';
import {
  isPreviewRefusal,
  type PreviewAnswer,
  type PreviewRefusal,
  previewRunId,
} from '../../../shared/records/preview.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { PreviewWord } from '../../../shared/records/words.ts';
import { isMediaGone } from '../../lib/media/isMediaGone.ts';
import type { PreviewProblem } from '../../lib/previews/budgetNotice.ts';
import type { PreviewEntry } from '../../lib/queue/previewEntry.ts';
import { useAuth } from '../account/useAuth.ts';
import { forgetHeardFiles, noteHeardFile } from './heardFiles.ts';
import { previewAllowed, previewAnswer } from './previewAnswer.ts';

/** A caption preview as saved work or another mode hands it over. */
export type KnownPreview = Pick<PreviewEntry, 'words' | 'title' | 'paid' | 'verbatim' | 'fillerWords'>;

type Entries = Readonly<Record<string, PreviewEntry>>;

interface PreviewState {
  /** By clip id. */
  byClip: Entries;
  /** Requests a clip's transcript, unless it is ready or already being made. */
  generate(clipId: string, path: string, durationSec: number, language: string, trim?: Span): Promise<void>;
  /** Takes over a transcript that this account has paid for. */
  seed(clipId: string, known: { words: readonly PreviewWord[]; title: string; window: Span }): void;
  restore(clipId: string, known: KnownPreview): void;
  /** All clips of a project at once: each write draws the screens again. */
  restoreAll(known: ReadonlyMap<string, KnownPreview>): void;
  markPaid(clipId: string, window: Span): void;
  clear(...clipIds: readonly string[]): void;
}

const UNVERIFIED: PreviewRefusal = { code: 'email_unverified' };

/** The file that a loading entry waits for. */
const fileOf = new WeakMap<PreviewEntry, string>();

/** Stops the host's work for clips that are gone, unless another clip waits for the same file. */
function stopWaiting(gone: readonly (PreviewEntry | undefined)[], left: Entries): void {
  const files = new Set(
    gone.flatMap((entry) => (entry?.status === 'loading' ? (fileOf.get(entry) ?? []) : [])),
  );
  if (files.size === 0) return;
  for (const entry of Object.values(left)) files.delete(fileOf.get(entry) ?? '');
  for (const file of files)
    void lumvex()
      .cancelRender(previewRunId(file))
      .catch(() => {});
}

const currentUserId = (): string | undefined => useAuth.getState().user?.id;

const bounds = ({ start, end }: Span): Span => ({ start, end });

const ready = ({ words, title, paid, verbatim, fillerWords }: KnownPreview): PreviewEntry =>
  omitUndefined<Omit<PreviewEntry, 'refusal'>>({
    status: 'ready',
    words,
    title,
    paid: paid && bounds(paid),
    verbatim,
    fillerWords,
  });

const failed = (refusal?: PreviewProblem): PreviewEntry => ({
  status: 'error',
  words: [],
  title: '',
  ...(refusal && { refusal }),
});

const heard = (answer: PreviewAnswer | PreviewRefusal | null): PreviewEntry => {
  const preview = previewAnswer(answer);
  return preview
    ? ready({ ...preview, fillerWords: true })
    : failed(isPreviewRefusal(answer) ? answer : undefined);
};

/** The transcript and title of each clip, before anything is exported. */
export const usePreview = create<PreviewState>((set, get) => {
  const change = (edit: (byClip: Entries) => Entries): void =>
    set((state) => patched(state, { byClip: edit(state.byClip) }));
  const put = (clipId: string, entry: PreviewEntry): void =>
    change((byClip) => ({ ...byClip, [clipId]: entry }));
  return {
    byClip: {},
    async generate(clipId, path, durationSec, language, trim) {
      const known = get().byClip[clipId];
      if (known && known.status !== 'error') return;
      if (!previewAllowed()) {
        put(clipId, failed(UNVERIFIED));
        return;
      }
      const loading: PreviewEntry = { status: 'loading', words: [], title: '' };
      fileOf.set(loading, path);
      noteHeardFile(clipId, path);
      put(clipId, loading);
      const userId = currentUserId();
      const entry = await lumvex()
        // Unasked, the recogniser leaves out every "um", and Auto-edit has none to cut.
        .previewCaptions(path, durationSec, language, trim, { fillers: true })
        // Ignore the result if another account has signed in since the request.
        .then(
          (answer) => heard(currentUserId() === userId ? answer : null),
          () => failed(),
        );
      const isGone = entry.status === 'error' && !entry.refusal && (await isMediaGone(path));
      // The clip may be gone by now, or have got the transcript of its project.
      if (get().byClip[clipId] === loading) put(clipId, isGone ? failed({ code: 'video_gone' }) : entry);
    },
    seed: (clipId, { words, title, window }) => get().restore(clipId, { words, title, paid: window }),
    restore: (clipId, known) => put(clipId, ready(known)),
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
    clear(...clipIds) {
      const gone = clipIds.map((clipId) => get().byClip[clipId]);
      change((byClip) => without(byClip, clipIds));
      forgetHeardFiles(clipIds);
      stopWaiting(gone, get().byClip);
    },
  };
});
