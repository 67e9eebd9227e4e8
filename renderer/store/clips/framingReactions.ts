import { without } from '../../../shared/general/without.ts';
import { stretchedOver } from '../../lib/clips/savedFraming.ts';
import { isWorthSaving } from '../../lib/framing/isWorthSaving.ts';
import { useLayoutDoc } from '../framing/useLayoutDoc.ts';
import { onLookChange } from '../projects/modeLooks.ts';
import { adoptPreview, previewOf } from './framing.ts';
import { framingKeyOf, heldLayout, selectedOf } from './selectors.ts';
import { useClips } from './useClips.ts';

/** A drag, or a run through the people counts, asks the engine once. */
const RESEED_DEBOUNCE_MS = 300;

const clips = useClips.getState;

/** Every document covers its highlight, and a highlight that was framed by hand survives the next search. */
function keepInStep(): void {
  const state = clips();
  const highlights = state.highlights.map((highlight) => {
    const held = heldLayout(state, highlight.id);
    return held && isWorthSaving(held) && !highlight.userEdited
      ? { ...highlight, userEdited: true }
      : highlight;
  });
  if (highlights.some((highlight, i) => highlight !== state.highlights[i])) useClips.setState({ highlights });
  for (const highlight of highlights) {
    const doc = heldLayout(state, highlight.id)?.doc;
    if (doc && stretchedOver(doc, highlight) !== doc)
      useLayoutDoc
        .getState()
        .patchRegions(framingKeyOf(state, highlight.id), (one) => stretchedOver(one, highlight));
  }
}

/** Drops the documents that nobody touched; answers their highlights. */
function clearDrafts() {
  const state = clips();
  const drafted = state.highlights.filter(({ id }) => {
    const held = heldLayout(state, id);
    return held && !isWorthSaving(held);
  });
  const ids = drafted.map(({ id }) => id);
  // Else a saved framing that the user threw away would come back with the next draft.
  useClips.setState({ savedLayouts: without(state.savedLayouts, ids) });
  for (const id of ids) useLayoutDoc.getState().clear(framingKeyOf(state, id));
  return drafted;
}

/** Keeps the highlights' framing in step with their bounds and with the editor's settings. */
export function installFramingReactions(): () => void {
  let reseed: ReturnType<typeof setTimeout> | undefined;
  const draftSelected = (): void => {
    const selected = selectedOf(clips());
    if (selected) void clips().ensureLayoutDraft(selected.id);
  };
  const draftSelectedSoon = (): void => {
    clearTimeout(reseed);
    reseed = setTimeout(draftSelected, RESEED_DEBOUNCE_MS);
  };

  const stops = [
    useLayoutDoc.subscribe(() => {
      if (!clips().hash) return;
      keepInStep();
      clips().persist();
    }),

    useClips.subscribe((state, before) => {
      if (state.highlights === before.highlights && state.selectedId === before.selectedId) return;
      keepInStep();
      const [now, was] = [selectedOf(state), selectedOf(before)];
      if (!now) return;
      if (now.id !== was?.id) draftSelected();
      else if ((now.start < was.start || now.end > was.end) && previewOf(state, now.id)) draftSelectedSoon();
    }),

    onLookChange('clips', ({ trackingMode, peopleCount }, before) => {
      if (peopleCount !== before.peopleCount) {
        clearDrafts();
        draftSelectedSoon();
      } else if (trackingMode !== before.trackingMode) {
        for (const highlight of clearDrafts()) adoptPreview(clips(), highlight);
        draftSelected();
      }
    }),
    () => clearTimeout(reseed),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
