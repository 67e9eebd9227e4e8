import { clamp } from '../../../shared/general/clamp.ts';
import type { ClipMetadata, Highlight } from '../../../shared/records/clipsProject.ts';
import type { LayoutDoc } from '../../../shared/records/framing.ts';
import { TIME_NOISE } from '../../../shared/records/time.ts';
import { buildClipMetadata } from '../../lib/clips/clipMetadata.ts';
import { writtenTitle } from '../../lib/clips/clipTitles.ts';
import type { Transcript } from '../../lib/clips/correctedWords.ts';
import { liveHighlightsOf, selectedHighlight } from '../../lib/clips/highlights.ts';
import { stretchedOver } from '../../lib/clips/savedFraming.ts';
import { clipsReframeKey } from '../../lib/framing/layoutKeys.ts';
import { clipsFramingDoc } from '../../lib/jobs/clipsFraming.ts';
import { SEEK_ROUNDING_SEC } from '../../lib/player/transport.ts';
import { useVocabulary } from '../account/useVocabulary.ts';
import { useLayoutDoc } from '../framing/useLayoutDoc.ts';
import type { ClipsFields } from './clipsState.ts';

export const highlightById = ({ highlights }: ClipsFields, id: string): Highlight | undefined =>
  highlights.find((highlight) => highlight.id === id);

export const selectedOf = ({ highlights, selectedId }: ClipsFields): Highlight | null =>
  selectedHighlight(highlights, selectedId);

export const listedHighlights = ({
  highlights,
  showDeleted,
}: Pick<ClipsFields, 'highlights' | 'showDeleted'>) =>
  showDeleted ? highlights : liveHighlightsOf(highlights);

/** Where the shared stores hold a highlight's framing. */
export const framingKeyOf = ({ hash }: ClipsFields, id: string): string => clipsReframeKey(hash ?? '', id);

export function selectedFramingKey(state: ClipsFields): string | null {
  const selected = selectedOf(state);
  return selected && state.hash ? framingKeyOf(state, selected.id) : null;
}

export const heldLayout = (state: ClipsFields, id: string) =>
  useLayoutDoc.getState().byClip[framingKeyOf(state, id)];

/** The framing that a highlight leaves Clips with. */
export function framingDocOf(state: ClipsFields, highlight: Highlight): LayoutDoc | null {
  const doc = clipsFramingDoc(heldLayout(state, highlight.id)?.doc, state.savedLayouts[highlight.id]);
  return doc && stretchedOver(doc, highlight);
}

/**
 * The second that the framing tools act on: at either end of the selected clip, the nearest whole tenth within it. A clip
 * that has played to its end rests just outside of its framing, and a pin that was rounded out of the clip would lie
 * there, out of reach.
 */
export function framedSec(state: ClipsFields, atSec = state.playhead): number {
  const { start, end } = selectedOf(state) ?? { start: Number.POSITIVE_INFINITY, end: 0 };
  if (atSec < start - SEEK_ROUNDING_SEC || atSec > end + SEEK_ROUNDING_SEC) return atSec;
  const tenthFrom = (sec: number) => Math.ceil(sec * 10 - TIME_NOISE);
  return clamp(atSec, tenthFrom(start) / 10, (tenthFrom(end) - 1) / 10);
}

export const transcriptOf = ({ words, wordEdits }: ClipsFields): Transcript => ({
  words,
  wordEdits,
  terms: useVocabulary.getState().terms,
});

export const metadataOf = (state: ClipsFields, highlight: Highlight): ClipMetadata =>
  buildClipMetadata(
    { ...highlight, title: writtenTitle(highlight.title) },
    transcriptOf(state),
    state.sourceName,
  );

/** Of a transcript's beginning, even a paid one, a search would find only the beginning's clips. */
export const analysisReusesTranscript = ({
  transcriptUnpaid,
  transcriptBegun,
  words,
}: ClipsFields): boolean => !transcriptUnpaid && !transcriptBegun && words.length > 0;
