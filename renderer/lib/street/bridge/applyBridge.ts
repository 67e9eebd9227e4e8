// Links an interview's voices and faces to people. It only adds and merges: what the user linked stays.
import { patched } from '../../../../shared/general/patched.ts';
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import type { SpeakerEdits, StreetPerson } from '../../../../shared/records/streetProject.ts';
import type { VoicedWord } from '../turns/speakerTurns.ts';
import { mergePerson } from '../turns/turnEdits.ts';
import { type FaceOffer, mintSpeakers } from './mintSpeakers.ts';
import { labelFaceOverlap } from './voiceSeconds.ts';

type People = readonly StreetPerson[];
type Links = SpeakerEdits['map'];

interface Merge {
  from: string;
  into: string;
}

/**
 * What one run decided, kept apart from the state it was decided on, so that the same patch can be
 * replayed on older snapshots.
 */
export interface BridgePatch {
  minted: People;
  merges: readonly Merge[];
  map: Links;
  faces: Links;
  facesSeeded: boolean;
}

export const NO_BRIDGE: BridgePatch = { minted: [], merges: [], map: {}, faces: {}, facesSeeded: false };

/** Voice → the face that the engine ties it to. */
export type SpeakerTracks = Readonly<Record<string, { track: number }>>;

export interface BridgeOptions {
  /**
   * When false, no words reach the minting step: voices are still tied and merged, but nobody new
   * is made.
   */
  mint?: boolean | undefined;
  /** People whom other interviews name: they are never merged away. */
  usedElsewhere?: ReadonlySet<string>;
  /**
   * Keyed by track, like `faces`.
   */
  faceOffers?: ReadonlyMap<number, FaceOffer> | undefined;
  /**
   * New people avoid these names, and these colours while others are unused.
   */
  shownFaces?: readonly FaceOffer[] | undefined;
}

const holds = (people: People, id: string): boolean => people.some((person) => person.id === id);

/**
 * A merge counts only where both people exist; otherwise links would move to somebody whom this
 * list doesn't hold.
 */
export const usableMerges = ({ merges }: BridgePatch, people: People): Merge[] =>
  merges.filter(({ from, into }) => holds(people, from) && holds(people, into));

export const mergeEdits = (speakers: SpeakerEdits, merges: readonly Merge[]): SpeakerEdits =>
  merges.reduce((edits, { from, into }) => mergePerson(edits, from, into), speakers);

/**
 * One lookup is enough for the merges of `applyBridge`: each `into` has a face, and a person with
 * a face is never a `from`.
 */
export const mergedPerson = (id: string | null, merges: readonly Merge[]): string | null =>
  merges.find(({ from }) => from === id)?.into ?? id;

/**
 * Existing keys win over added ones. When no key is new the very same object comes back, so a
 * repeated patch doesn't look like a change.
 */
const withNewKeys = (links: Links, added: Links): Links =>
  Object.keys(added).every((key) => key in links) ? links : { ...added, ...links };

/** A second time it changes nothing. */
export function applyBridgePatch(patch: BridgePatch, given: SpeakerEdits, roster: People) {
  // People minted by an earlier application are already in the roster and must not be added twice.
  const minted = patch.minted.filter(({ id }) => !holds(roster, id));
  const all = [...roster, ...minted];
  const merges = usableMerges(patch, all);
  const people =
    minted.length + merges.length === 0 ? roster : all.filter(({ id }) => mergedPerson(id, merges) === id);
  // An older undo step may not know a person yet whom the user made later; a link to them would name nobody.
  const known = (links: Links): Links =>
    Object.fromEntries(Object.entries(links).filter(([, person]) => holds(people, person)));
  // Merging goes first: old links move to the surviving person, and then the patch fills only the
  // keys that are still missing.
  const merged = mergeEdits(given, merges);
  const speakers = patched(merged, {
    map: withNewKeys(merged.map, known(patch.map)),
    faces: withNewKeys(merged.faces, known(patch.faces)),
    ...(patch.facesSeeded && { facesSeeded: true }),
  });
  return { speakers, people, changed: speakers !== given || people !== roster };
}

/**
 * Judged by the name alone, whoever typed it: "Person 7" counts, "Person 7b" doesn't.
 */
const isPlaceholder = (person: StreetPerson | undefined): boolean =>
  /^Person \d+$/.test(person?.name.trim() ?? '');

/**
 * Goes from the strongest evidence to the weakest: names for faces from voices already linked,
 * then the engine's ties, then the time on a face, then new people. Each step sees the links of
 * those before it. The result is collected as a patch and applied at the end, so the inputs stay
 * untouched.
 */
export function applyBridge(
  speakers: SpeakerEdits,
  people: People,
  words: readonly VoicedWord[],
  speakerTracks: SpeakerTracks | undefined,
  draft: LayoutDoc | null | undefined,
  { mint = true, usedElsewhere, faceOffers, shownFaces }: BridgeOptions = {},
) {
  // Working copies: later steps read them, while only `newVoices` and `newFaces` go into the
  // patch.
  const [map, faces] = [{ ...speakers.map }, { ...speakers.faces }];
  const { cleared = [] } = speakers;
  const known = new Map(people.map((person) => [person.id, person]));
  const tied = Object.entries(speakerTracks ?? {}).sort(([a], [b]) => Number(a) - Number(b));
  const hasFace = (person: string): boolean => Object.values(faces).includes(person);
  const merges: Merge[] = [];
  const [newVoices, newFaces]: [Record<string, string>, Record<string, string>] = [{}, {}];
  const nameVoice = (label: string | number, person: string): void => {
    map[label] = person;
    newVoices[label] = person;
  };

  // Only once: afterwards a face without a name is one whose name the user took away.
  const facesSeeded = !speakers.facesSeeded && tied.some(([label]) => label in map);
  for (const [label, { track }] of facesSeeded ? tied : []) {
    const person = map[label];
    // A person gets one face here. If voices 0 and 1 are both Ann, on tracks 3 and 5, track 3
    // becomes hers and track 5 stays unnamed.
    if (!person || hasFace(person) || track in faces) continue;
    faces[track] = person;
    newFaces[track] = person;
  }

  for (const [label, { track }] of tied) {
    const [from, into] = [map[label], faces[track]];
    if (cleared.includes(label) || !into || !known.has(into) || from === into) continue;
    if (from) {
      // Only a placeholder that no other interview names and that has no face may vanish; any
      // other existing link stays as it is.
      if (!isPlaceholder(known.get(from)) || usedElsewhere?.has(from) || hasFace(from)) continue;
      merges.push({ from, into });
      known.delete(from);
      // All voices of the placeholder move along: if 0 and 1 are both Person 2 and only 0 is tied
      // to Ann's face, both become Ann. The stored links of the others follow through the merge
      // itself.
      for (const other of Object.keys(map)) if (map[other] === from) map[other] = into;
    }
    nameVoice(label, into);
  }

  for (const [label, person] of labelFaceOverlap(words, draft, faces))
    if (!cleared.includes(String(label)) && !(label in map) && known.has(person)) nameVoice(label, person);

  // A face that already has a name offers nothing, so a new person never takes its label from it.
  const offerFor = (label: number): FaceOffer | undefined => {
    const track = speakerTracks?.[label]?.track;
    return track === undefined || track in faces ? undefined : faceOffers?.get(track);
  };
  // `map` holds the links made above, so only voices still without one are minted. Merged
  // placeholders have left `known`, which frees their names and colours.
  const made = mintSpeakers(mint ? words : [], map, [...known.values()], cleared, offerFor, shownFaces);

  const patch = {
    minted: made.people,
    merges,
    map: { ...newVoices, ...made.map },
    faces: newFaces,
    facesSeeded,
  };
  return { ...applyBridgePatch(patch, speakers, people), patch };
}
