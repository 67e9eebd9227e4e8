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
import { useEditor } from '../../editor/useEditor.ts';
import { useLayoutDoc } from '../../framing/useLayoutDoc.ts';
import { street, turnsOf } from '../streetState.ts';
import { framingOf, outdateDerivedFramings } from './derivedFramings.ts';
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
  const { trackingMode } = useEditor.getState();
  return timeline && seedStreetDoc(timeline, { trackingMode, durationSec, amount: punchTarget() });
}

export const manualFramingOf = (source: StreetSource, seed: LayoutDoc): LayoutDoc =>
  manualFraming(seed, turnsFor(source, 'manual'), source.speakers.faces, source.durationSec, {
    ...manualOptions(source, seed),
    follow: street().framingFollowsTurns,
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
  isChosen: TurnFilter,
): LayoutDoc =>
  syncTurnFraming(doc, turnsOf(source), source.speakers.faces, punchTarget(), {
    isChosen,
    regionFor: addedRegionFor(source, doc),
    extraTracks: extraTracksOf(source, draft),
    draft,
  });

function namedTurnsFramed(source: StreetSource, doc: LayoutDoc, draft: LayoutDoc): LayoutDoc {
  const { whoTalks, framingFollowsTurns } = street();
  if (whoTalks === 'manual' || !framingFollowsTurns) return doc;
  const { faces, map } = source.speakers;
  const named = new Set<string | null>([...Object.values(faces), ...Object.values(map)]);
  return turnsFramed(source, doc, draft, ({ person }) => named.has(person));
}

export function derivationOf(
  source: StreetSource,
): { seed: LayoutDoc; derived: LayoutDoc; framed: LayoutDoc } | null {
  const seed = seedOf(source);
  if (!seed) return null;
  const derived = framedForPeople(source, seed);
  return { seed, derived, framed: namedTurnsFramed(source, derived, seed) };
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
  const framed = namedTurnsFramed(source, entry.doc, entry.draft);
  if (framed !== entry.doc) rederive(key, entry.draft, framed, true);
}

/** Part of the undo step that was just recorded. */
export function reseedWithStep(): void {
  for (const source of street().sources) reseedOne(source);
}

/** Derives the framings again that nobody placed by hand, after a change that is no undo step. */
export function reseedFraming(ids?: readonly string[]): void {
  outdateDerivedFramings();
  for (const source of street().sources) if (!ids || ids.includes(source.id)) reseedOne(source);
  noteChange();
}
