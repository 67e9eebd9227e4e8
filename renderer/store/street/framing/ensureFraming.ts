/*
 * Brings an interview's framing in line with the engine's answer. A reopened project first puts up
 * its saved framing; once the engine has answered, its seed goes to the layout store and names
 * given to scanned faces are carried over to the engine's faces. A new framing is then completed,
 * while one that was already there is judged and derived again. The later steps read from the
 * stores what the earlier ones wrote, so their order matters.
 */
import { streetPunchJob, streetPunchKey } from '../../../../shared/framing/punchRhythm.ts';
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import { streetLayoutKey } from '../../../lib/framing/layoutKeys.ts';
import { maxPeopleForJob } from '../../../lib/jobs/framingOptions.ts';
import { NO_BRIDGE } from '../../../lib/street/bridge/applyBridge.ts';
import { backfillBridge, bridgeUpdate, withCarriedNames } from '../../../lib/street/bridge/bridgeUpdate.ts';
import type { StreetSource } from '../../../lib/street/cut/records.ts';
import { sameFraming, scanReach } from '../../../lib/street/framing/streetDoc.ts';
import { noteChange } from '../../../lib/undo/undoRouter.ts';
import { useLayoutDoc } from '../../framing/useLayoutDoc.ts';
import { useReframe } from '../../previews/useReframe.ts';
import { lookFor } from '../../projects/modeLooks.ts';
import { setStreet, sourceOf, sourcesWith, street } from '../streetState.ts';
import { completeFraming, derivationOf, framedForPeople, reseedOne, seedOf } from './derivation.ts';
import { framingOf, outdateDerivedFramings } from './derivedFramings.ts';
import { faceMatchesOf, framingFor } from './faceSources.ts';

const layouts = useLayoutDoc.getState;

/** Saved framings that stand in for the draft until the engine answers. If one stayed, a reset would return to it. */
const standInDrafts = new WeakSet<LayoutDoc>();

export function reopenFraming(sourceId: string, saved: LayoutDoc, savedByHand: boolean | 'unknown'): void {
  // Remembered by identity, so that `ensureFraming` can recognise this very document as the draft
  // and let the engine's take its place.
  standInDrafts.add(saved);
  layouts().init(streetLayoutKey(sourceId), saved, saved, { savedByHand });
}

function askEngine({ id, path, words, durationSec }: StreetSource): Promise<void> {
  const { peopleCount, punchRhythm } = lookFor('street').look;
  return useReframe.getState().generate(
    streetLayoutKey(id),
    path,
    words.map(({ text, ...timed }) => ({ word: text, ...timed })),
    { start: 0, end: scanReach(durationSec) },
    maxPeopleForJob(peopleCount),
    { key: streetPunchKey(punchRhythm), job: streetPunchJob(punchRhythm) },
  );
}

/** Names given to scanned faces go to the engine's faces, and by those to the voices. */
function carryNames(source: StreetSource): void {
  const { id, words } = source;
  const matches = faceMatchesOf(source);
  const speakers = withCarriedNames(source.speakers, matches);
  // A new object means that at least one name was carried over.
  const edited = speakers !== source.speakers;
  if (street().whoTalks === 'auto')
    setStreet(
      bridgeUpdate(street(), id, speakers, words, framingFor(id), { mint: false, matches, edited }) ?? {},
    );
  else if (edited)
    setStreet({
      sources: sourcesWith(id, { speakers }),
      history: backfillBridge(street().history, id, NO_BRIDGE, matches),
    });
}

/** A saved framing of unknown origin is the user's when it differs from what would be derived. */
function judgeProvisional(source: StreetSource): void {
  const entry = framingOf(source.id);
  // Without an engine timeline there is nothing to compare with, and the framing stays
  // provisional.
  const made = entry?.provisional && derivationOf(source);
  if (made) layouts().settle(streetLayoutKey(source.id), !sameFraming(entry.doc, made.framed));
}

/** Sets an interview's framing up once it has words, or brings it up to date. */
export async function ensureFraming(sourceId: string): Promise<void> {
  const asked = sourceOf(sourceId);
  if (!asked?.words.length) return;
  await askEngine(asked);
  const source = sourceOf(sourceId);
  // While the engine worked, the interview may have been removed or given another file. The answer
  // is then dropped.
  const seed = source?.path === asked.path && seedOf(source);
  if (!seed) return;

  // Read before `init` creates an entry, since it decides below between a new framing and an
  // update.
  const before = framingOf(sourceId);
  // Matched against the seed, which may not be in the store yet. It is also kept for the last
  // step: `carryNames` can name further faces by their voices, and those don't count as named by
  // the user.
  const speakers = withCarriedNames(source.speakers, faceMatchesOf(source, seed));
  layouts().init(streetLayoutKey(sourceId), seed, null, {
    adoptDraft: street().whoTalks === 'manual' || (!!before && standInDrafts.has(before.draft)),
    derived: before ? null : framedForPeople({ ...source, speakers }, seed),
  });
  carryNames(source);
  // `carryNames` may have replaced the source in the store, so the earlier copy is out of date.
  const named = sourceOf(sourceId)!;
  if (before) {
    // Must come before `reseedOne`, which skips a framing that counts as placed by hand.
    judgeProvisional(named);
    reseedOne(named);
  } else completeFraming(named, Object.keys(speakers.faces).length > 0);
  // Comes after the framing has settled, because the one showing now is spared.
  outdateDerivedFramings([sourceId]);
  noteChange();
}
