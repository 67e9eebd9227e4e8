// Framing that the user's turn edits ask for. It is undone like any edit, but doesn't count as placed by hand, unless
// it was asked for while the framing doesn't follow the turns: deriving it again would then lose it.
import { FLOAT_NOISE } from '../../../../shared/general/sameValue.ts';
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import type { Span } from '../../../../shared/records/time.ts';
import { streetLayoutKey } from '../../../lib/framing/layoutKeys.ts';
import type { StreetSource } from '../../../lib/street/cut/records.ts';
import { frameWholeShotBetween, manualFramingBetween } from '../../../lib/street/framing/manualFraming.ts';
import { sameFraming } from '../../../lib/street/framing/streetDoc.ts';
import type { TurnFilter } from '../../../lib/street/framing/turnFraming.ts';
import type { SpeakerTurn } from '../../../lib/street/turns/speakerTurns.ts';
import { turnsFor } from '../../../lib/street/turns/whoTalks.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { useLayoutDoc } from '../../framing/useLayoutDoc.ts';
import { oneStep } from '../recordStep.ts';
import { sourceOf, street } from '../streetState.ts';
import { framedForPeople, manualFramingOf, seedOf, turnsFramed } from './derivation.ts';
import { framingOf } from './derivedFramings.ts';
import { engineTimelineOf, manualOptions } from './faceSources.ts';

const layouts = useLayoutDoc.getState;

/** Without a label it is no undo step. */
function writeFraming({ id }: StreetSource, doc: LayoutDoc, label?: string, automatic = true): void {
  if (sameFraming(doc, framingOf(id)!.doc)) return;
  if (label) layouts().beginGesture(streetLayoutKey(id), label);
  layouts().update(streetLayoutKey(id), () => doc, { automatic });
}

export function frameTurnsWhere(sourceId: string, isChosen: TurnFilter): void {
  const [source, entry] = [sourceOf(sourceId), framingOf(sourceId)];
  if (source && entry)
    writeFraming(
      source,
      turnsFramed(source, entry.doc, entry.draft, isChosen),
      UNDO_LABEL.turnFraming,
      street().framingFollowsTurns,
    );
}

/**
 * Frames stretches again from the turns that were marked by hand. A framing that is simply derived again goes back with
 * the turn edit before it, and needs a step only when it is asked for `alone`.
 */
export function frameManualOver(
  sourceId: string,
  stretches: readonly Span[],
  { label = UNDO_LABEL.turnFraming as string, replaceManual = false, alone = false } = {},
): void {
  const [source, entry] = [sourceOf(sourceId), framingOf(sourceId)];
  if (!source || !entry) return;
  const { draft } = entry;
  const derivesAgain = !entry.handEdited && street().framingFollowsTurns && engineTimelineOf(sourceId);
  if (derivesAgain) {
    writeFraming(source, manualFramingOf(source, draft), alone ? label : undefined);
    return;
  }
  const [turns, options] = [turnsFor(source, 'manual'), manualOptions(source, draft)];
  const framed = stretches.reduce((doc, { start, end }) => {
    const base = replaceManual ? frameWholeShotBetween(doc, start, end, { replaceManual }) : doc;
    return manualFramingBetween(base, draft, turns, source.speakers.faces, start, end, options);
  }, entry.doc);
  writeFraming(source, framed, label, street().framingFollowsTurns || !alone);
}

/** Where a track is shown alone. */
export function stretchesOn({ segments }: LayoutDoc, track: number): Span[] {
  const stretches: Span[] = [];
  for (const { layout, regions, start, end } of segments) {
    if (layout !== 'single' || regions[0]?.track !== track) continue;
    const last = stretches.at(-1);
    if (last && Math.abs(start - last.end) <= FLOAT_NOISE) last.end = end;
    else stretches.push({ start, end });
  }
  return stretches;
}

export function frameTurnFrom(sourceId: string, turn: SpeakerTurn, { alone = true } = {}): void {
  if (street().whoTalks === 'manual') frameManualOver(sourceId, [turn], { alone });
  else frameTurnsWhere(sourceId, ({ id }) => id === turn.id);
}

/** What `frameAllTurns` alone has made: kept like a framing placed by hand, but of the zoom level that is chosen. */
const framedThroughout = new WeakSet<LayoutDoc>();

export const frameAllTurns = (): void =>
  oneStep(UNDO_LABEL.turnFraming, () => {
    for (const { id, durationSec } of street().sources) {
      const wasPlaced = framingOf(id)?.handEdited;
      if (street().whoTalks === 'manual')
        frameManualOver(id, [{ start: 0, end: durationSec }], { alone: true });
      else frameTurnsWhere(id, () => true);
      const entry = framingOf(id);
      if (entry?.handEdited && !wasPlaced) framedThroughout.add(entry.doc);
    }
  });

/** Another zoom level was chosen: the framings that `reseedFraming` spares get it where nobody placed a box. */
export function zoomAllTurns(): void {
  for (const source of street().sources) {
    const [entry, seed] = [framingOf(source.id), seedOf(source)];
    if (!entry || !seed || !framedThroughout.has(entry.doc)) continue;
    const zoomed =
      street().whoTalks === 'manual'
        ? manualFramingOf(source, seed, true)
        : turnsFramed(source, framedForPeople(source, seed), seed, () => true);
    framedThroughout.add(zoomed);
    layouts().patchRegions(streetLayoutKey(source.id), (doc) => (doc === entry.doc ? zoomed : doc));
  }
}

export function resetFraming(sourceId: string): void {
  const [source, entry] = [sourceOf(sourceId), framingOf(sourceId)];
  if (!source || !entry) return;
  // The draft of a framing placed by hand stays at the zoom level of that time.
  const draft = seedOf(source) ?? entry.draft;
  const target = street().whoTalks === 'manual' ? manualFramingOf(source, draft) : draft;
  if (entry.handEdited || !sameFraming(entry.doc, target))
    layouts().resetToDraft(streetLayoutKey(sourceId), target);
}
