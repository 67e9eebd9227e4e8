/*
 * Turns a stored street record of unknown shape into the form the program uses now. A record that
 * fails the outer checks is refused whole with null, while a malformed optional field is only left
 * out. Speaker edits and people go through their own normalisers, but only for records that
 * already knew people; the first version gets empty ones. The result holds new outer objects, and
 * the stored record isn't changed.
 */
import { isRec, isStr } from '../../../shared/general/typeGuards.ts';
import { isTranscriptProvider } from '../../../shared/records/preview.ts';
import type { StreetProject } from '../../../shared/records/streetProject.ts';
import { EMPTY_SPEAKER_EDITS } from '../../../shared/street/emptySpeakerEdits.ts';
import { isSpeakerHint, isWhoTalks, normaliseScans } from '../../../shared/street/recordFields.ts';
import { STREET_PROJECT_VERSION } from '../../../shared/street/streetLimits.ts';
import { isContentHash } from '../../paths/guards.ts';
import { normalisePeople, normaliseSpeakerEdits } from './normaliseSpeakerEdits.ts';

/** The list under its field's name, or nothing for what is no list. */
function normaliseHashList(field: 'handEdited' | 'unjudged', list: unknown) {
  if (!Array.isArray(list)) return null;
  const hashes = list.filter(isContentHash);
  const dropped = list.length - hashes.length;
  if (dropped > 0)
    console.warn(
      `street project: dropped ${dropped} malformed ${field} ${dropped === 1 ? 'entry' : 'entries'}`,
    );
  // Repeats go silently, since only malformed entries count as dropped. Spreading the null from
  // above adds no field at all.
  return { [field]: [...new Set(hashes)] };
}

/**
 * The three optional fields are taken out of the rest first, so that a bad value can't slip back
 * in with the spread.
 */
const normaliseSource = ({ provider, speakerHint, heard, ...source }: Record<string, unknown>) => ({
  ...source,
  speakers: normaliseSpeakerEdits(source.speakers),
  ...(isTranscriptProvider(provider) && { provider }),
  ...(isSpeakerHint(speakerHint) && { speakerHint }),
  ...(heard === true && { heard }),
});

/**
 * A stored record in today's form; null for what is none, or comes from a newer program. The cut, the words and the
 * framings pass as they are.
 */
export function migrateStreetProject(raw: unknown): StreetProject | null {
  if (!isRec(raw)) return null;
  const { scans: savedScans, whoTalks, handEdited, unjudged, ...rest } = raw;
  const { version, hash, sources, timeline } = rest;
  // The comparison is strict, so a version stored as text is refused too.
  if (version !== 1 && version !== STREET_PROJECT_VERSION) return null;
  if (!isStr(hash) || !Array.isArray(timeline) || !Array.isArray(sources) || !sources.every(isRec))
    return null;
  const knowsPeople = version !== 1;
  const scans = normaliseScans(savedScans);
  return {
    ...rest,
    version: STREET_PROJECT_VERSION,
    people: knowsPeople ? normalisePeople(rest.people) : [],
    sources: sources.map((source) =>
      knowsPeople ? normaliseSource(source) : { ...source, speakers: EMPTY_SPEAKER_EDITS },
    ),
    ...(scans && { scans }),
    ...(isWhoTalks(whoTalks) && { whoTalks }),
    ...normaliseHashList('handEdited', handEdited),
    ...normaliseHashList('unjudged', unjudged),
  } as unknown as StreetProject;
}
