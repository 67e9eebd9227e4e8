import { repeatedTail } from './repeatedTail.ts';

/** One way to read a sound, from its beginning. */
export interface Reading {
  /** The first one only says that a text begins. */
  tokens: readonly number[];
  /** Where the model keeps them, among the other readings' tokens. */
  places: readonly number[];
  /** The sum of the tokens' log probabilities. */
  logSum: number;
}

interface NextToken {
  token: number;
  logProbability: number;
}

/**
 * For each of these readings, the likeliest tokens that come next. The model keeps what it knows of the tokens in the
 * places `kept`, in this order, and adds the last token of each reading.
 */
export type ReadOn = (open: readonly Reading[], kept: readonly number[]) => Promise<NextToken[][]>;

const START = 1;
export const END = 2;
/** More hear hardly better. One alone follows the first likely word, and can't take it back when the next doesn't fit. */
export const READINGS = 4;

/** The mean, or else the shortest reading would win. */
export const scoreOf = ({ tokens, logSum }: Reading): number => logSum / (tokens.length - 1);

const isOver = ({ tokens }: Reading): boolean => tokens.at(-1) === END;
const best = (readings: readonly Reading[]): Reading =>
  readings.reduce((a, b) => (scoreOf(a) >= scoreOf(b) ? a : b));

/** Of the places so far, those that these readings still need; then comes each one's last token. */
function givePlaces(readings: readonly Reading[]): { open: Reading[]; kept: number[] } {
  const kept = [...new Set(readings.flatMap(({ places }) => places))];
  const renamed = new Map(kept.map((place, at) => [place, at]));
  const open = readings.map((reading, at) => ({
    ...reading,
    places: [...reading.places.map((place) => renamed.get(place)!), kept.length + at],
  }));
  return { open, kept };
}

/**
 * The likeliest reading. It lacks its end when the model goes round in a circle, or still reads after `most` tokens.
 */
export async function bestReading(readOn: ReadOn, most: number): Promise<Reading> {
  let { open, kept } = givePlaces([{ tokens: [START], places: [], logSum: 0 }]);
  const ended: Reading[] = [];
  while (true) {
    const next = await readOn(open, kept);
    const likeliest = open
      .flatMap((reading, at) =>
        next[at]!.map(({ token, logProbability }) => ({
          tokens: [...reading.tokens, token],
          places: reading.places,
          logSum: reading.logSum + logProbability,
        })),
      )
      .sort((a, b) => b.logSum - a.logSum)
      .slice(0, READINGS);
    ended.push(...likeliest.filter(isOver));
    // One that goes round in a circle is given up for those that don't.
    const goOn = likeliest.filter((reading) => !isOver(reading) && repeatedTail(reading.tokens) === 0);
    if (goOn.length === 0) return best(ended.length > 0 ? ended : likeliest);
    ({ open, kept } = givePlaces(goOn));
    const isBeaten = (reading: Reading): boolean => ended.some((other) => scoreOf(other) >= scoreOf(reading));
    if (ended.length >= READINGS || open.every(isBeaten)) return best(ended);
    const [first] = open as [Reading];
    if (first.tokens.length > most) return best([first, ...ended]);
  }
}
