/*
 * Gives components the pieces of the cut and the turns of each interview, both derived from the
 * street fields.
 */
import { memoizeLast } from '../../../shared/general/memoizeLast.ts';
import type { StreetPiece } from '../../lib/street/cut/records.ts';
import type { SpeakerTurn } from '../../lib/street/turns/speakerTurns.ts';
import { turnsFor, type WhoTalks } from '../../lib/street/turns/whoTalks.ts';
import { piecesOf, type StreetFields, streetFields } from './streetState.ts';

/**
 * Building a new Map inside the selector would look like a change on each store update; the memo
 * keeps one while sources and mode stay the same.
 */
const turnsBySource = memoizeLast(
  (sources: StreetFields['sources'], whoTalks: WhoTalks) =>
    new Map(sources.map((source) => [source.id, turnsFor(source, whoTalks)])),
);

export const useStreetPieces = (): StreetPiece[] => streetFields(piecesOf);

/** Interview id → its turns. */
export const useStreetTurns = (): Map<string, SpeakerTurn[]> =>
  streetFields(({ sources, whoTalks }) => turnsBySource(sources, whoTalks));
