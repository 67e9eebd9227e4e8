import { FLOAT_NOISE } from '../../../../shared/general/sameValue.ts';
import type { Span } from '../../../../shared/records/time.ts';
import type { StreetPiece, StreetSource } from '../cut/records.ts';
import type { SpeakerTurn } from '../turns/speakerTurns.ts';

type TurnsBySource = ReadonlyMap<string, readonly SpeakerTurn[]>;

/** What one piece shows of one turn, in the cut's seconds. */
export interface TurnCell extends Span {
  key: string;
  turn: SpeakerTurn;
  piece: StreetPiece;
  /** The turn ends here, and another follows it. */
  edge: boolean;
}

/** In play order. */
export const turnCells = (turnsBySource: TurnsBySource, pieces: readonly StreetPiece[]): TurnCell[] =>
  pieces.flatMap((piece, index) => {
    const turns = turnsBySource.get(piece.sourceId) ?? [];
    const shift = piece.at - piece.start;
    return turns
      .filter(({ start, end }) => end > piece.start && start < piece.end)
      .map((turn) => ({
        key: `${index}:${turn.id}`,
        turn,
        piece,
        start: Math.max(turn.start, piece.start) + shift,
        end: Math.min(turn.end, piece.end) + shift,
        edge: turn.end <= piece.end + FLOAT_NOISE && turn !== turns.at(-1),
      }));
  });

/** Where an interview plays that has words but no turn at all, in the cut's seconds. */
export const unlabelledSpans = (
  turnsBySource: TurnsBySource,
  sources: readonly Pick<StreetSource, 'id' | 'words'>[],
  pieces: readonly StreetPiece[],
): (Span & { piece: StreetPiece })[] =>
  pieces
    .filter(({ sourceId }) => !turnsBySource.get(sourceId)?.length)
    .filter(({ sourceId }) => sources.some(({ id, words }) => id === sourceId && words.length > 0))
    .map((piece) => ({ piece, start: piece.at, end: piece.at + piece.end - piece.start }));
