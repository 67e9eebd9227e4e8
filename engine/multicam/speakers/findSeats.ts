import { median } from '../../../shared/framing/median.ts';
import {
  type Direction,
  directionsApart,
  LEAST_APART_DB,
  meanDirection,
  nearestDirection,
} from './cameraLevels.ts';

const MOST_SEATS = 6;
/** A sample of the phrases finds the same seats as hours of them. */
const MOST_PHRASES = 600;
const ROUNDS = 8;
const TRIES = 4;
/** Seats lie this many times their own spread apart; one seat cut in two reaches about 4. */
const CLEARLY_APART = 5;
/** With less of the talk, a place is somebody leaning over. */
const LEAST_SHARE = 0.04;

/** k-means, begun with directions that lie far from each other. */
function cluster(directions: readonly Direction[], count: number, first: Direction) {
  const fromNearest = (direction: Direction, seats: readonly Direction[]): number =>
    directionsApart(direction, seats[nearestDirection(direction, seats)] ?? []) || 0;
  let seats = [first];
  while (seats.length < count) {
    const far = directions.map((direction) => fromNearest(direction, seats));
    // Not the very farthest, which is a cough into a microphone.
    seats.push(directions[far.indexOf(far.toSorted((a, b) => b - a)[Math.floor(far.length / 50)]!)]!);
  }
  let taken: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    taken = directions.map((direction) => nearestDirection(direction, seats));
    seats = seats.map((_, seat) =>
      meanDirection(
        directions.filter((_, index) => taken[index] === seat),
        first.length,
      ),
    );
  }
  const misses = directions.map((direction) => fromNearest(direction, seats));
  return { seats, taken, spread: median(misses), cost: misses.reduce((sum, miss) => sum + miss, 0) };
}

/** The places that the talk comes from, given its phrases' directions in order of time. None when all sound alike. */
export function findSeats(all: readonly Direction[]): Direction[] {
  const heard = all.filter((direction) => !Number.isNaN(directionsApart(direction, direction)));
  const directions = heard.filter((_, index) => index % Math.ceil(heard.length / MOST_PHRASES) === 0);
  for (let count = Math.min(MOST_SEATS, Math.floor(directions.length / 4)); count >= 2; count--) {
    const { seats, taken, spread } = Array.from({ length: TRIES }, (_, index) =>
      cluster(directions, count, directions[Math.floor(((index + 0.5) * directions.length) / TRIES)]!),
    ).reduce((best, tried) => (tried.cost < best.cost ? tried : best));
    const least = Math.max(LEAST_APART_DB, CLEARLY_APART * spread);
    const isSeat = (seat: Direction, index: number): boolean =>
      seats.every((other) => other === seat || directionsApart(seat, other) >= least) &&
      taken.filter((at) => at === index).length >= Math.max(2, LEAST_SHARE * taken.length);
    // People take turns and come back. A camera that was moved or turned up changes the levels only once.
    const visits = taken.filter((at, index) => at !== taken[index - 1]).length;
    if (visits > count && seats.every(isSeat)) return seats;
  }
  return [];
}
