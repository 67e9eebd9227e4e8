import { create } from 'zustand';
import { lumvex } from '../../../bridge/client.ts';
import { isReframeDropped } from '../../../shared/framing/isReframeTimeline.ts';
import { patched } from '../../../shared/general/patched.ts';
import { without } from '../../../shared/general/without.ts';
import type { PunchJob, ReframeTimeline } from '../../../shared/records/framing.ts';
import { reframeRunId } from '../../../shared/records/preview.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { PreviewWord } from '../../../shared/records/words.ts';
import type { ReframeEntry } from '../../lib/queue/previewEntry.ts';

interface ReframeOptions {
  /** A background prefetch; foreground requests go first. */
  background?: boolean;
  speakers?: { parts: number[] | null };
}

interface ReframeState {
  /** By clip id, "clips:<hash>:<highlight id>" or "street:<source id>". */
  byClip: Readonly<Record<string, ReframeEntry>>;
  /** Requests a clip's framing, unless it is ready or already being made with the same settings. */
  generate(
    key: string,
    path: string,
    words: readonly PreviewWord[],
    trim?: Span | null,
    maxPeople?: number | null,
    punch?: { key: string; job: PunchJob } | null,
    options?: ReframeOptions,
  ): Promise<void>;
  clear(...keys: readonly string[]): void;
}

/** What cancels the host's run for a loading entry. */
const runOf = new WeakMap<ReframeEntry, string>();

function stop(entry: ReframeEntry | undefined): void {
  const run = entry?.status === 'loading' && runOf.get(entry);
  if (!run) return;
  void lumvex()
    .cancelRender(reframeRunId(run))
    .catch(() => {});
}

/** The clip that the user looked at last; only its request is worth retrying. */
let lastSelected: string | null = null;

type Asked = Pick<ReframeEntry, 'maxPeople' | 'punchKey'>;

const sameAsk = (entry: Asked, { maxPeople, punchKey }: Asked): boolean =>
  (entry.maxPeople ?? null) === maxPeople && (entry.punchKey ?? null) === punchKey;

const landed = (asked: Asked, trim: Span | null, timeline: ReframeTimeline | null): ReframeEntry =>
  timeline && timeline.segments.length > 0
    ? { status: 'ready', timeline, ...asked, ...(trim && { trim }) }
    : { status: 'error', timeline: null, ...asked };

/** The framing of each clip, before anything is exported. */
export const useReframe = create<ReframeState>((set, get) => {
  const put = (key: string, entry: ReframeEntry): void =>
    set(({ byClip }) => ({ byClip: { ...byClip, [key]: entry } }));

  return {
    byClip: {},

    async generate(key, path, words, trim = null, maxPeople = null, punch = null, options = {}) {
      const background = options.background === true;
      const asked: Asked = { maxPeople, punchKey: punch?.key ?? null };
      if (!punch && !background) lastSelected = key;
      const known = get().byClip[key];
      const isOutranked = known?.status === 'loading' && known.background === true && !background;
      if (known && known.status !== 'error' && sameAsk(known, asked) && !isOutranked) return;

      const loading: ReframeEntry = {
        status: 'loading',
        timeline: null,
        ...asked,
        ...(background && { background }),
      };
      // The host gives the answer of a guess that runs already, so that must go on.
      const run = (isOutranked && runOf.get(known)) || crypto.randomUUID();
      if (!isOutranked) stop(known);
      runOf.set(loading, run);
      put(key, loading);

      const ask = (inBackground: boolean) => {
        return lumvex().previewReframe(path, [...words], trim, maxPeople, punch?.job ?? null, {
          run,
          ...(inBackground && { background: true }),
          ...(options.speakers && { speakers: options.speakers }),
        });
      };

      let entry: ReframeEntry;
      try {
        let answer = await ask(background);
        while (isReframeDropped(answer)) {
          if (get().byClip[key] !== loading) return;
          if (lastSelected !== key) {
            get().clear(key);
            return;
          }
          answer = await ask(false);
        }
        entry = landed(asked, trim, answer);
      } catch {
        entry = landed(asked, trim, null);
      }
      const live = get().byClip[key];
      // A failed prefetch must not mark the request that replaced it as failed.
      const isWanted = live === loading || entry.status === 'ready';
      if (live && sameAsk(live, asked) && isWanted) put(key, entry);
    },

    clear(...keys) {
      for (const key of keys) stop(get().byClip[key]);
      set((state) => patched(state, { byClip: without(state.byClip, keys) }));
    },
  };
});
