import { pickEmoji } from './emoji.ts';
import { splitGraphemes } from './typewriter.ts';

/** A stretch of a title as it is typed: where its first character stands in the whole, and how many it has. */
interface TitlePiece {
  text: string;
  at: number;
  count: number;
}

export interface TitlePart extends TitlePiece {
  /** Index into the title's words; absent for white space. */
  word?: number;
}

interface TitleLayout {
  words: string[];
  prefix?: TitlePiece;
  parts: TitlePart[];
  emoji?: TitlePiece;
  /** Characters of all pieces together. */
  count: number;
}

/** Runs of white space, and between them the words by their index. */
function splitTitle(text: string): { words: string[]; parts: (string | number)[] } {
  const words: string[] = [];
  const parts = (text.match(/\s+|\S+/g) ?? []).map((run) => (/\s/.test(run) ? run : words.push(run) - 1));
  return { words, parts };
}

export function titleLayout(
  text: string,
  { prefix, emojiOn }: { prefix?: string; emojiOn?: boolean } = {},
): TitleLayout {
  let count = 0;
  const piece = (pieceText: string): TitlePiece => {
    const at = count;
    const length = splitGraphemes(pieceText).length;
    count += length;
    return { text: pieceText, at, count: length };
  };
  const { words, parts } = splitTitle(text);
  const prefixPiece = prefix ? piece(prefix) : undefined;
  const partPieces = parts.map(
    (part): TitlePart => (typeof part === 'number' ? { ...piece(words[part]!), word: part } : piece(part)),
  );
  const emoji = emojiOn ? pickEmoji(words) : null;
  const emojiPiece = emoji ? piece(` ${emoji.emoji}`) : undefined;
  return {
    words,
    ...(prefixPiece && { prefix: prefixPiece }),
    parts: partPieces,
    ...(emojiPiece && { emoji: emojiPiece }),
    count,
  };
}

/** In the order in which they are typed. */
export const titleGraphemes = ({ prefix, parts, emoji }: TitleLayout): string[] =>
  [prefix, ...parts, emoji].flatMap((piece) => (piece ? splitGraphemes(piece.text) : []));

/** What of a piece is typed so far, and what still keeps its place. */
export function typedSplit(piece: TitlePiece, typed?: number): { shown: string; hidden: string } {
  if (typed === undefined || typed >= piece.at + piece.count) return { shown: piece.text, hidden: '' };
  if (typed <= piece.at) return { shown: '', hidden: piece.text };
  const characters = splitGraphemes(piece.text);
  const cut = typed - piece.at;
  return { shown: characters.slice(0, cut).join(''), hidden: characters.slice(cut).join('') };
}
