// An interview's framing as it follows from the engine's draft, the named faces and the turns.
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import { streetLayoutKey } from '../../../lib/framing/layoutKeys.ts';
import type { StreetSource } from '../../../lib/street/cut/records.ts';
import { manualFraming } from '../../../lib/street/framing/manualFraming.ts';
import { restrictToPeople } from '../../../lib/street/framing/namedPeople.ts';
import { seedStreetDoc } from '../../../lib/street/framing/streetDoc.ts';
import { syncTurnFraming, type TurnFilter, trackForPerson } from '../../../lib/street/framing/turnFraming.ts';
import { turnsFor } from '../../../lib/street/turns/whoTalks.ts';
import { noteChange } from '../../../lib/undo/undoRouter.ts';
import { useLayoutDoc } from '../../framing/useLayoutDoc.ts';
import { lookFor } from '../../projects/modeLooks.ts';
import { street, turnsOf } from '../streetState.ts';
import { framingOf, isFramingOutdated, outdateDerivedFramings } from './derivedFramings.ts';
import {
  addedRegionFor,
  engineTimelineOf,
  extraTracksOf,
  manualOptions,
  punchTarget,
  scanSightings,
} from './faceSources.ts';

/** The engine's own framing under the editor's settings; null until the engine has answered. */
export function seedOf({ id, durationSec }: StreetSource): LayoutDoc | null {
  const timeline = engineTimelineOf(id);
  const { trackingMode } = lookFor('street').look;
  return timeline && seedStreetDoc(timeline, { trackingMode, durationSec, amount: punchTarget() });
}

export const manualFramingOf = (
  source: StreetSource,
  seed: LayoutDoc,
  follow = street().framingFollowsTurns,
): LayoutDoc =>
  manualFraming(seed, turnsFor(source, 'manual'), source.speakers.faces, source.durationSec, {
    ...manualOptions(source, seed),
    follow,
  });

function restrictedFraming(source: StreetSource, seed: LayoutDoc): LayoutDoc {
  const { faces } = source.speakers;
  const [turns, extraTracks] = [turnsOf(source), extraTracksOf(source, seed)];
  const tracks = new Map<string, number>();
  for (const person of new Set(Object.values(faces))) {
    const track = trackForPerson(person, faces, turns, seed, extraTracks);
    if (track !== null) tracks.set(person, track);
  }
  return restrictToPeople(seed, { tracks, turns }, seed, punchTarget(), scanSightings(source, seed));
}

export const framedForPeople = (source: StreetSource, seed: LayoutDoc): LayoutDoc =>
  street().whoTalks === 'manual' ? manualFramingOf(source, seed) : restrictedFraming(source, seed);

/** Shows the person of each chosen turn, wherever their face is known. */
export const turnsFramed = (
  source: StreetSource,
  doc: LayoutDoc,
  draft: LayoutDoc,
  isChosen: TurnFilter | null,
): LayoutDoc =>
  isChosen
    ? syncTurnFraming(doc, turnsOf(source), source.speakers.faces, punchTarget(), {
        isChosen,
        regionFor: addedRegionFor(source, doc),
        extraTracks: extraTracksOf(source, draft),
        draft,
      })
    : doc;

/** In Manual the whole framing is made from the turns anyway. */
const turnsMoveFraming = (): boolean => street().whoTalks === 'auto' && street().framingFollowsTurns;

/** The turns of people who are named on a face or a voice. */
function namedTurnsOf({ speakers: { faces, map } }: StreetSource): TurnFilter | null {
  const named = new Set<string | null>([...Object.values(faces), ...Object.values(map)]);
  return turnsMoveFraming() && named.size > 0 ? ({ person }) => named.has(person) : null;
}

/** The turns marked by hand, and those of a voice that the engine took for somebody else's. */
function correctedTurnsOf({ id, speakers: { faces } }: StreetSource): TurnFilter | null {
  const [named, tied] = [new Set<string | null>(Object.values(faces)), engineTimelineOf(id)?.speakers];
  const isCorrected: TurnFilter = ({ person, speaker, forced }) =>
    forced || (named.has(person) && faces[tied?.[String(speaker)]?.track ?? ''] !== person);
  return turnsMoveFraming() ? isCorrected : null;
}

export function derivationOf(
  source: StreetSource,
): { seed: LayoutDoc; derived: LayoutDoc; framed: LayoutDoc } | null {
  const seed = seedOf(source);
  if (!seed) return null;
  const derived = framedForPeople(source, seed);
  return { seed, derived, framed: turnsFramed(source, derived, seed, namedTurnsOf(source)) };
}

/**
 * Completes a framing that was just made, once the voices have given its faces their people. The engine's cut stays
 * wherever it can be right: with every turn framed whole, reactions and wide shots would never be seen. And unless the
 * user `hadNamed` a face, nobody is a passer-by yet: where two voices were heard as one, one of the two has no name.
 */
export function completeFraming(source: StreetSource, hadNamed: boolean): void {
  const { doc, draft } = framingOf(source.id)!;
  const derived = hadNamed ? framedForPeople(source, draft) : doc;
  const framed = turnsFramed(source, derived, draft, correctedTurnsOf(source));
  useLayoutDoc.getState().rederive(streetLayoutKey(source.id), draft, framed, framed !== derived);
}

export function reseedOne(source: StreetSource): void {
  const [key, entry] = [streetLayoutKey(source.id), framingOf(source.id)];
  if (!entry || entry.handEdited) return;
  const { rederive } = useLayoutDoc.getState();
  const made = derivationOf(source);
  if (made) {
    rederive(key, made.seed, made.framed, made.framed !== made.derived);
    return;
  }
  const framed = turnsFramed(source, entry.doc, entry.draft, namedTurnsOf(source));
  if (framed !== entry.doc) rederive(key, entry.draft, framed, true);
}

/** Part of the undo step that was just recorded. */
export function reseedWithStep(): void {
  for (const source of street().sources) reseedOne(source);
}

/** Derives the framings again that nobody placed by hand, after a change that is no undo step. */
export function reseedFraming(ids = street().sources.map(({ id }) => id)): void {
  for (const source of street().sources) if (ids.includes(source.id)) reseedOne(source);
  outdateDerivedFramings(ids);
  noteChange();
}

/** After an undo or a redo, whose framing would else have the old zoom while the new one stays chosen. */
export function reseedOutdated(): void {
  for (const source of street().sources) if (isFramingOutdated(source.id)) reseedOne(source);
}
