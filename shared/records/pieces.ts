/** A stretch of source time; a timeline's pieces play one after another in list order. */
export interface Piece {
  id: string;
  start: number;
  end: number;
}
