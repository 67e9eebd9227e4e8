/*
 * Gathers the street store's interviews and cut, the face scans and the framings into the one
 * record that gets saved. The record refers to interviews by file hash where the store uses source
 * ids, so timeline, scans and layouts are all translated on the way. The stores are only read
 * here.
 */
import { omitUndefined } from '../../../shared/general/omitUndefined.ts';
import type { SavedStreetSource, StreetProject } from '../../../shared/records/streetProject.ts';
import { STREET_PROJECT_VERSION } from '../../../shared/street/streetLimits.ts';
import { isWorthSaving } from '../../lib/framing/isWorthSaving.ts';
import { framingOf } from './framing/derivedFramings.ts';
import { sourceOf, street } from './streetState.ts';
import { scanOf } from './useFaceScan.ts';

/** The record as it would be saved now; null until the first interview has its hash. */
export function currentStreetProject(): StreetProject | null {
  const { sources, timeline, people, whoTalks } = street();
  const hash = sources[0]?.hash;
  if (!hash) return null;
  // An interview still without a hash stays out of the record until it has one.
  const hashed = sources.flatMap((source) => (source.hash ? { ...source, hash: source.hash } : []));
  const framings = hashed.flatMap(({ id, hash }) => {
    const entry = framingOf(id);
    return entry && isWorthSaving(entry) ? { ...entry, hash } : [];
  });
  // A provisional framing is listed in `handEdited` too, and this list tells the two apart. When
  // it is empty the field is left out.
  const unjudged = framings.flatMap(({ hash, provisional }) => (provisional ? hash : []));
  return omitUndefined<StreetProject>({
    version: STREET_PROJECT_VERSION,
    hash,
    people: [...people],
    whoTalks,
    sources: hashed.map(
      ({ hash, path, name, durationSec, words, edits, speakers, provider, speakerHint, status }) =>
        omitUndefined<SavedStreetSource>({
          ...{ hash, path, name, durationSec, words, edits, speakers, provider, speakerHint },
          heard: status === 'ready' || status === 'partial' || undefined,
        }),
    ),
    timeline: timeline.flatMap(({ id, sourceId, start, end }) => {
      // A piece whose interview has no hash is left out, as nothing in the record could name its
      // source.
      const sourceHash = sourceOf(sourceId)?.hash;
      return sourceHash ? { id, sourceHash, start, end } : [];
    }),
    scans: Object.fromEntries(hashed.flatMap(({ id, hash }) => (scanOf(id) ? [[hash, scanOf(id)!]] : []))),
    layouts: Object.fromEntries(framings.map(({ hash, doc }) => [hash, doc])),
    handEdited: framings.flatMap(({ hash, handEdited, provisional }) =>
      handEdited || provisional ? hash : [],
    ),
    unjudged: unjudged.length > 0 ? unjudged : undefined,
  });
}
