import type { StreetSource } from '../cut/records.ts';
import { turnAt } from '../turns/speakerTurns.ts';
import { endTurnAt, splitTurnAt, startTurnAt } from '../turns/turnEdits.ts';
import { turnEndFor, turnsFor, type WhoTalks } from '../turns/whoTalks.ts';

/** Matches nobody: with it the rules tell whether anyone's turn could start. */
const PROBE_PERSON = 'probe: no such person';
const NOBODY_TALKS = 'Nobody is talking here';

/** Why a turn can't start, end or be split at an interview's second; null where it can. */
export function laneMenuReasons(
  source: Pick<StreetSource, 'words' | 'speakers' | 'durationSec'>,
  sourceSec: number,
  mode: WhoTalks,
): Record<'start' | 'end' | 'split', string | null> {
  const { speakers } = source;
  const turns = turnsFor(source, mode);
  const turn = turnAt(turns, sourceSec);
  const isUnnamed = turn && !turn.forced && turn.person === null;
  const unsplittable = isUnnamed ? 'Name this voice first' : 'Too close to the edge of this turn';
  const started = startTurnAt(speakers, turns, sourceSec, PROBE_PERSON, turnEndFor(source, mode));
  return {
    start: started === speakers ? 'Nothing left to mark after this point' : null,
    end: endTurnAt(speakers, turns, sourceSec) === speakers ? NOBODY_TALKS : null,
    split: splitTurnAt(speakers, turns, sourceSec) !== speakers ? null : turn ? unsplittable : NOBODY_TALKS,
  };
}
