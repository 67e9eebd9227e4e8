/*
 * Starts, ends, splits, assigns and moves speaker turns, and switches how turns are found and
 * whether the framing follows them. An edit computes new speakers from the source and its present
 * turns, stores them with setSpeakerEdits, and goes on to the framing only if that reports a
 * change. oneStep wraps both halves where framing may follow, so one undo takes back the turn and
 * its picture. Edits at the playhead answer false when nothing lies under it or nothing changed.
 */
import { type BridgeUpdateOptions, bridgeUpdate } from '../../../lib/street/bridge/bridgeUpdate.ts';
import { TURN_EPS, turnAt } from '../../../lib/street/turns/speakerTurns.ts';
import {
  endTurnAt,
  moveBoundary,
  splitTurnAt,
  startTurnAt,
  assignTurn as withTurnOf,
} from '../../../lib/street/turns/turnEdits.ts';
import { turnEndFor, type WhoTalks } from '../../../lib/street/turns/whoTalks.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { reseedFraming, reseedWithStep } from '../framing/derivation.ts';
import { framingFor } from '../framing/faceSources.ts';
import { frameManualOver, frameTurnFrom, frameTurnsWhere } from '../framing/frameTurns.ts';
import { oneStep, recordStep } from '../recordStep.ts';
import { piecesOf, setStreet, sourceOf, street, turnsOf, underPlayhead } from '../streetState.ts';
import { mintContext } from './cards.ts';
import { setSpeakerEdits } from './roster.ts';

const framesByHand = (): boolean => street().framingFollowsTurns && street().whoTalks === 'manual';

function bridgeVoices(sourceId: string, options: BridgeUpdateOptions): void {
  // Read afresh on each call, as the call before may have replaced the speakers of this source.
  // The id has to exist. A source without words is left alone.
  const { speakers, words } = sourceOf(sourceId)!;
  if (words.length > 0)
    setStreet(bridgeUpdate(street(), sourceId, speakers, words, framingFor(sourceId), options) ?? {});
}

export function setWhoTalks(whoTalks: WhoTalks): void {
  if (whoTalks === street().whoTalks) return;
  // Before the switch: the people who are made now keep the names and colours that the user has just seen.
  const offersFor = whoTalks === 'auto' && mintContext(street().sources);
  // Comes before the bridging, which writes the store without a step of its own: the snapshot
  // taken here is thus the state before both.
  recordStep(UNDO_LABEL.whoTalks, { whoTalks });
  if (offersFor)
    for (const { id } of street().sources) {
      bridgeVoices(id, { ...offersFor(id), backfill: false });
      // Binds the faces to the people of the first run.
      bridgeVoices(id, { mint: false, backfill: false });
    }
  reseedWithStep();
}

export function setFramingFollowsTurns(framingFollowsTurns: boolean): void {
  if (framingFollowsTurns === street().framingFollowsTurns) return;
  // A plain store write, so undo doesn't bring the old setting back.
  setStreet({ framingFollowsTurns });
  if (street().whoTalks === 'manual') reseedFraming();
}

/** Without a person: the one who was picked last. */
export function startTurnHere(personId?: string | null): boolean {
  // Both null and a missing argument fall back to the picked person.
  const [person, here] = [personId ?? street().pickedPersonId, underPlayhead()];
  if (!person || !here) return false;
  const { source, sourceSec } = here;
  const until = turnEndFor(source, street().whoTalks);
  const speakers = startTurnAt(source.speakers, turnsOf(source), sourceSec, person, until);
  return oneStep(UNDO_LABEL.turnStart, () => {
    if (!setSpeakerEdits(source.id, speakers, UNDO_LABEL.turnStart)) return false;
    // Looked up in the new speakers, as the turns from before the edit don't hold the one just
    // started. Unlike ending a turn, starting one frames in both modes.
    const turn = turnAt(turnsOf({ ...source, speakers }), sourceSec);
    if (turn && street().framingFollowsTurns) frameTurnFrom(source.id, turn, { alone: false });
    return true;
  });
}

export function endTurnHere(): boolean {
  const here = underPlayhead();
  if (!here) return false;
  const { source, sourceSec } = here;
  const turns = turnsOf(source);
  return oneStep(UNDO_LABEL.turnEnd, () => {
    if (!setSpeakerEdits(source.id, endTurnAt(source.speakers, turns, sourceSec), UNDO_LABEL.turnEnd))
      return false;
    // The turns are those from before the edit, so the lookup still finds the old end. With a turn
    // from 4 to 10 and the playhead at 7, the stretch from 7 to 10 is framed anew.
    if (framesByHand())
      frameManualOver(source.id, [{ start: sourceSec, end: turnAt(turns, sourceSec)!.end }]);
    return true;
  });
}

export function splitTurnHere(): boolean {
  const here = underPlayhead();
  if (!here) return false;
  const { source, sourceSec } = here;
  // Touches no framing, so the single step of setSpeakerEdits is enough without oneStep.
  return setSpeakerEdits(
    source.id,
    splitTurnAt(source.speakers, turnsOf(source), sourceSec),
    UNDO_LABEL.turnSplit,
  );
}

export function assignTurn(sourceId: string, turnId: string, personId: string | null): void {
  const source = sourceOf(sourceId);
  const turns = source ? turnsOf(source) : [];
  const turn = turns.find(({ id }) => id === turnId);
  if (!source || !turn) return;
  oneStep(UNDO_LABEL.turnAssign, () => {
    const speakers = withTurnOf(source.speakers, turns, turnId, personId);
    if (!setSpeakerEdits(sourceId, speakers, UNDO_LABEL.turnAssign) || !street().framingFollowsTurns) return;
    // By hand, the stretch of the old turn is framed. Otherwise it is the person's turns that
    // overlap it; one that merely touches its edge stays out.
    if (framesByHand()) frameManualOver(sourceId, [turn]);
    else
      frameTurnsWhere(
        sourceId,
        ({ person, start, end }) => person === personId && start < turn.end && end > turn.start,
      );
  });
}

export function moveTurnBoundary(sourceId: string, leftTurnId: string, sourceSec: number): void {
  const source = sourceOf(sourceId);
  if (!source) return;
  const turns = turnsOf(source);
  oneStep(UNDO_LABEL.turnMove, () => {
    const speakers = moveBoundary(source.speakers, turns, leftTurnId, sourceSec);
    if (!setSpeakerEdits(sourceId, speakers, UNDO_LABEL.turnMove) || !framesByHand()) return;
    const left = turns.findIndex(({ id }) => id === leftTurnId);
    // Covers both neighbours as they were. If an edge at 6 moves between turns 2–6 and 6–9, all of
    // 2–9 is framed, whichever way the edge went.
    frameManualOver(sourceId, [{ start: turns[left]!.start, end: turns[left + 1]!.end }]);
  });
}

/** Moves the playhead to the next or the previous edge of a turn. */
export function jumpBoundary(direction: 1 | -1): boolean {
  const { sources, playhead } = street();
  const edges = new Map(
    sources.map((source) => [source.id, turnsOf(source).flatMap(({ start, end }) => [start, end])]),
  );
  // Turn edges are in source time and the playhead is in master time. A piece that shows 10–20 of
  // its source and sits at 5 puts an edge at 12 on 7; edges that were cut away are dropped. Edges
  // within TURN_EPS of the playhead don't count, or a repeated jump would stay where it is.
  const ahead = piecesOf(street())
    .flatMap(({ sourceId, start, end, at }) =>
      edges.get(sourceId)!.flatMap((edge) => (start <= edge && edge <= end ? at + edge - start : [])),
    )
    .filter((masterSec) => (masterSec - playhead) * direction > TURN_EPS);
  // The nearest edge is the smallest one ahead, or the largest one behind.
  if (ahead.length > 0) setStreet({ playhead: direction > 0 ? Math.min(...ahead) : Math.max(...ahead) });
  return ahead.length > 0;
}
