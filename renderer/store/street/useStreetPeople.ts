/*
 * Finds the interview under the playhead and builds the cards of its people. The playhead is
 * mapped from cut time to a source id and a second in that source; the id then picks the framing,
 * engine timeline, face scan and follows from their own stores. `useInterviewFacts` bundles these,
 * and `useStreetPeople` joins them with the turns and the people of the whole mode.
 */
import { useCallback, useMemo } from 'react';
import type { LayoutDoc } from '../../../shared/records/framing.ts';
import { streetLayoutKey } from '../../lib/framing/layoutKeys.ts';
import { masterToSource, sourceIn } from '../../lib/street/cut/assemble.ts';
import { type InterviewFacts, interviewCards } from '../../lib/street/master/interviewCards.ts';
import type { Follows } from '../../lib/street/master/masterFaces.ts';
import { type PersonCard, placedPeople } from '../../lib/street/people/personCards.ts';
import type { SpeakerTurn } from '../../lib/street/turns/speakerTurns.ts';
import { useLayoutDoc } from '../framing/useLayoutDoc.ts';
import { useReframe } from '../previews/useReframe.ts';
import { piecesOf, type StreetFields } from './streetState.ts';
import { useFaceScan } from './useFaceScan.ts';
import { followKey, useFollow } from './useFollow.ts';
import { useStreet } from './useStreet.ts';
import { useStreetTurns } from './useStreetPieces.ts';

/**
 * All four fields belong to one interview and are built in one memo, so they change together.
 */
interface StreetPeople {
  /** Null for an empty cut. */
  sourceId: string | null;
  /**
   * Undefined while the interview has no framing or its facts are not there yet.
   */
  doc: LayoutDoc | undefined;
  turns: readonly SpeakerTurn[];
  cards: readonly PersonCard[];
}

/**
 * Has no result where no piece lies under the playhead, which is why both readers below carry a
 * fallback.
 */
const placeOf = (state: StreetFields) => masterToSource(piecesOf(state), state.playhead);

/**
 * Selecting the bare id keeps a component from rendering on every playhead step: the string stays
 * equal until another interview comes under it.
 */
export const useSourceId = (): string | null => useStreet((state) => placeOf(state)?.sourceId ?? null);

/** The playhead in the seconds of the interview under it. */
export const useSourceSec = (): number => useStreet((state) => placeOf(state)?.sourceSec ?? 0);

/**
 * The framing being edited, with its `doc` and `draft`; `useEngineFraming` reads the same key from
 * the reframe store.
 */
export const useStreetFraming = (sourceId: string | null) =>
  useLayoutDoc(({ byClip }) => byClip[streetLayoutKey(sourceId ?? '')]);

export const useEngineFraming = (sourceId: string | null) =>
  useReframe(({ byClip }) => byClip[streetLayoutKey(sourceId ?? '')]);

/**
 * Returns a lookup by track number. Its identity changes with the follows or the interview, so it
 * can stand in a dependency list.
 */
export function useFollows(sourceId: string | null) {
  const byKey = useFollow((state) => state.byKey);
  return useCallback(
    (track: number) => byKey[followKey(sourceId ?? '', track)],
    [byKey, sourceId],
  ) satisfies Follows;
}

/**
 * Null until the interview has speakers. Scan, timeline, doc and draft may still be undefined in
 * the result, so callers get partial facts while those arrive.
 */
export function useInterviewFacts(sourceId: string | null): InterviewFacts | null {
  const { speakers, durationSec = 0 } = useStreet(({ sources }) => sourceIn(sources, sourceId ?? '')) ?? {};
  const { doc, draft } = useStreetFraming(sourceId) ?? {};
  const timeline = useEngineFraming(sourceId)?.timeline;
  const scan = useFaceScan(({ bySource }) => bySource[sourceId ?? '']?.found);
  return useMemo(
    () => (speakers ? { scan, timeline, doc, draft, speakers, durationSec } : null),
    [scan, timeline, doc, draft, speakers, durationSec],
  );
}

/** The people of the interview under the playhead; the same record while the playhead moves inside it. */
export function useStreetPeople(): StreetPeople {
  const sourceId = useSourceId();
  const facts = useInterviewFacts(sourceId);
  const turnsBySource = useStreetTurns();
  const sources = useStreet((state) => state.sources);
  const people = useStreet((state) => state.people);
  const whoTalks = useStreet((state) => state.whoTalks);
  return useMemo(() => {
    const turns = turnsBySource.get(sourceId ?? '') ?? [];
    // People are placed across all interviews, not just this one, so an edit to another
    // interview's turns also rebuilds the cards.
    const placed = placedPeople(sources, turnsBySource.values());
    const cards = facts ? interviewCards(facts, whoTalks, turns, people, placed) : [];
    return { sourceId, doc: facts?.doc ?? undefined, turns, cards };
  }, [sourceId, facts, turnsBySource, sources, people, whoTalks]);
}
