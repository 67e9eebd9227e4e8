/*
 * Keeps clips supplied with framing, which the engine delivers as previews and adoptPreview turns
 * into layout documents. ensureLayoutDraft is the central path: it reuses a fitting preview,
 * otherwise asks the engine and adopts the answer. frameForExport and prefetchFraming call it in
 * the background, the first for a clip about to be exported, the second for the best-scored clips
 * one after another. Previews and documents live in two other stores under the same key. After a
 * wait the clip is read again, as it may have been deleted or lengthened.
 */
import { isSavedFraming } from '../../../shared/framing/isSavedFraming.ts';
import { isRec } from '../../../shared/general/typeGuards.ts';
import type { Highlight } from '../../../shared/records/clipsProject.ts';
import type { PreviewWord } from '../../../shared/records/words.ts';
import { byScore, liveHighlightsOf, selectedHighlight } from '../../lib/clips/highlights.ts';
import { restoredPreview } from '../../lib/clips/savedFraming.ts';
import { covers, isStale } from '../../lib/framing/framedSpan.ts';
import { isWorthSaving } from '../../lib/framing/isWorthSaving.ts';
import { clipsReframeKey } from '../../lib/framing/layoutKeys.ts';
import { draftFor } from '../../lib/framing/trackedTimeline.ts';
import { maxPeopleForJob } from '../../lib/jobs/framingOptions.ts';
import { rlog } from '../../lib/log/rlog.ts';
import type { ReframeEntry } from '../../lib/queue/previewEntry.ts';
import { wordsInClip } from '../../lib/words/clipWords.ts';
import { zoomsOn } from '../../lib/zooms/zoomList.ts';
import { useLayoutDoc } from '../framing/useLayoutDoc.ts';
import { framingLanded } from '../previews/framingLanded.ts';
import { useReframe } from '../previews/useReframe.ts';
import { lookFor } from '../projects/modeLooks.ts';
import type { ClipsFields, GetClips } from './clipsState.ts';
import { openEpoch, prefetchEpoch } from './epochs.ts';
import { framingKeyOf, heldLayout } from './selectors.ts';

const PREFETCH_FRAMING_COUNT = 5;
const IDLE_CHECK_MS = 200;

export interface FramingOperations {
  /** Gives a highlight its framing document, and a new draft once it has grown out of the old one. */
  ensureLayoutDraft(id: string, options?: { background?: boolean }): Promise<void>;
  /** Gives a highlight the framing that its export needs. */
  frameForExport(id: string): Promise<void>;
  /** Frames the strongest highlights while the user has nothing else running. */
  prefetchFraming(): Promise<void>;
}

const log = rlog('clips');
const peopleCap = (): number | null => maxPeopleForJob(lookFor('clips').look.peopleCount);
const isClipsKey = (key: string): boolean => key.startsWith('clips:');

export const previewOf = (state: ClipsFields, id: string): ReframeEntry | undefined =>
  useReframe.getState().byClip[framingKeyOf(state, id)];

/** Makes a highlight's draft from the engine's framing that is at hand; false when none fits. */
export function adoptPreview(state: ClipsFields, highlight: Highlight): boolean {
  const preview = previewOf(state, highlight.id);
  // The preview must have been made under the same cap on people and still fit the clip; two null
  // caps count as equal.
  if (!preview?.timeline || preview.maxPeople !== peopleCap() || isStale(preview, highlight)) return false;
  const key = framingKeyOf(state, highlight.id);
  const draft = draftFor(preview.timeline, lookFor('clips').look.trackingMode, highlight);
  const held = heldLayout(state, highlight.id);
  const { init, rederive } = useLayoutDoc.getState();
  // A held document that is not worth saving is derived anew from the draft; otherwise init gets
  // the draft along with the saved layout, if there is one.
  if (held && !isWorthSaving(held)) rederive(key, draft, draft, false);
  else init(key, draft, state.savedLayouts[highlight.id], { adoptDraft: true });
  return true;
}

/** A draft stops where the clip ended before it was lengthened: people may be elsewhere after that. */
export function hasOutgrownDraft(state: ClipsFields, highlight: Highlight): boolean {
  const [held, preview] = [heldLayout(state, highlight.id), previewOf(state, highlight.id)];
  // Loading counts as outgrown: ensureLayoutDraft clears a stale preview before it asks for a new
  // one, and the draft held meanwhile is still the old one.
  return !!held && !isWorthSaving(held) && (preview?.status === 'loading' || isStale(preview, highlight));
}

/** A failed preview counts: the prefetch doesn't ask twice. */
function hasFraming(state: ClipsFields, highlight: Highlight): boolean {
  if (heldLayout(state, highlight.id) || state.savedLayouts[highlight.id]) return true;
  const preview = previewOf(state, highlight.id);
  return !!preview && preview.maxPeople === peopleCap() && !isStale(preview, highlight);
}

/**
 * The inner start and end are the word's and hide those of the clip. A speaker that is not an
 * integer is left out of the result.
 */
const spokenIn = ({ words }: ClipsFields, { start, end }: Highlight): PreviewWord[] =>
  wordsInClip(words, start, end).map(({ text, start, end, speaker }) => ({
    word: text,
    start,
    end,
    ...(Number.isInteger(speaker) && { speaker }),
  }));

/** Puts saved framing back as ready previews, so that a reopened recording doesn't ask the engine again. */
export function restoreFraming(hash: string, highlights: readonly Highlight[], saved: unknown): void {
  if (!isRec(saved)) return;
  const restored: Record<string, ReframeEntry> = {};
  let count = 0;
  for (const highlight of liveHighlightsOf(highlights).filter(({ id }) => Object.hasOwn(saved, id))) {
    const framing = saved[highlight.id];
    // Readable framing that no longer covers its clip is dropped without being counted; only
    // unreadable entries reach the warning.
    if (!isSavedFraming(framing)) count++;
    else if (covers(framing, highlight))
      restored[clipsReframeKey(hash, highlight.id)] = restoredPreview(framing);
  }
  if (count > 0) log.warn('saved framing unreadable; those clips frame again when opened', { count });
  useReframe.setState(({ byClip }) => ({ byClip: { ...byClip, ...restored } }));
}

/**
 * Only keys with the clips prefix go; entries under other keys stay in both stores.
 */
export function forgetFraming(): void {
  const layouts = useLayoutDoc.getState();
  for (const key of Object.keys(layouts.byClip).filter(isClipsKey)) layouts.clear(key);
  const previews = useReframe.getState();
  previews.clear(...Object.keys(previews.byClip).filter(isClipsKey));
}

export function framingOperations(get: GetClips): FramingOperations {
  const live = (id: string): Highlight | null => selectedHighlight(get().highlights, id);

  // Background requests don't count, or the prefetch would hold itself up over framing that nobody
  // is waiting for.
  const isUserWaiting = (): boolean =>
    get().exporting ||
    Object.entries(useReframe.getState().byClip).some(
      ([key, { status, background }]) => isClipsKey(key) && status === 'loading' && !background,
    );

  async function ensureLayoutDraft(id: string, { background = false } = {}): Promise<void> {
    const state = get();
    const highlight = live(id);
    if (!highlight || !state.sourcePath || !state.hash) return;
    const key = framingKeyOf(state, id);
    const preview = previewOf(state, id);
    // A stale preview is cleared and asked for again. With a fresh one, a held document is enough
    // unless the preview failed; without a document, adopting the preview settles it. What is left
    // goes to the engine.
    if (isStale(preview, highlight)) useReframe.getState().clear(key);
    else if (heldLayout(state, id) ? preview?.status !== 'error' : adoptPreview(state, highlight)) return;

    const isCurrent = openEpoch.watch();
    const trim = { start: highlight.start, end: highlight.end };
    const options = { background, speakers: { parts: state.speakerParts } };
    await useReframe
      .getState()
      .generate(key, state.sourcePath, spokenIn(state, highlight), trim, peopleCap(), null, options);
    const now = isCurrent() && live(id);
    // A clip asked for at 10 to 40 s and lengthened to 50 s meanwhile doesn't fit its answer. If
    // it is the selected one, the repeat asks for 10 to 50 s, now as a foreground request.
    if (!now || adoptPreview(get(), now)) return;
    // It was lengthened while the engine looked.
    if (id === get().selectedId && isStale(previewOf(get(), id), now)) await ensureLayoutDraft(id);
  }

  return {
    ensureLayoutDraft,

    async frameForExport(id) {
      const [state, highlight] = [get(), live(id)];
      if (!highlight) return;
      const held = heldLayout(state, id);
      // A held document will do unless it is outgrown; without one, a fitting preview is adopted
      // on the spot and no request is made.
      if (held ? !hasOutgrownDraft(state, highlight) : adoptPreview(state, highlight)) return;
      // The engine frames by itself what comes without framing, but zooms would enlarge the middle of the picture.
      // Framing that was saved in an earlier session is what the user saw in the preview.
      if (!held && (!zoomsOn(highlight) || state.savedLayouts[id])) return;
      await framingLanded(framingKeyOf(state, id), () => ensureLayoutDraft(id, { background: true }));
      const now = live(id);
      // The outcome is not checked: if nothing fits, the export goes ahead without a new draft.
      if (now) adoptPreview(get(), now);
    },

    async prefetchFraming() {
      const isCurrent = prefetchEpoch.next();
      const scored = liveHighlightsOf(get().highlights).filter(({ score }) => score !== null);
      // The five are chosen before looking at what is framed already, so clips with framing use up
      // places and no sixth is taken.
      for (const { id } of byScore(scored).slice(0, PREFETCH_FRAMING_COUNT)) {
        // Polls until the user's own work is done; a newer prefetch ends the wait too, as
        // isCurrent turns false.
        while (isCurrent() && isUserWaiting()) await new Promise((wake) => setTimeout(wake, IDLE_CHECK_MS));
        if (!isCurrent()) return;
        const highlight = live(id);
        if (!highlight || hasFraming(get(), highlight)) continue;
        await ensureLayoutDraft(id, { background: true }).catch((error: unknown) =>
          log.warn('framing pre-compute failed; the clip frames when opened', { id, error: String(error) }),
        );
      }
    },
  };
}
