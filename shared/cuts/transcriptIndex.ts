import type { GapKey, TranscriptWord, WordEdits, WordKey } from '../records/words.ts';
import { weakly } from './weakly.ts';
import { isFiller, overrideKey } from './wordKeys.ts';

type Words = readonly TranscriptWord[];
export type GapPair = readonly [left: number, right: number];

const NOWHERE: readonly number[] = [];

/** Finds where a key stands. Words that start in the same millisecond with the same text share one key. */
class KeyPlaces {
  readonly #first = new Map<string, number>();
  readonly #shared = new Map<string, number[]>();

  constructor(keys: readonly string[]) {
    for (const [i, key] of keys.entries()) {
      const first = this.#first.get(key);
      if (first === undefined) this.#first.set(key, i);
      else if (this.#shared.get(key)?.push(i) === undefined) this.#shared.set(key, [first, i]);
    }
  }

  has(key: string): boolean {
    return this.#first.has(key);
  }

  of(key: string): readonly number[] {
    const first = this.#first.get(key);
    return first === undefined ? NOWHERE : (this.#shared.get(key) ?? [first]);
  }
}

/** The neighbouring words whose silence can be cut, found by position in `pairs` or by gap key. */
interface Gaps {
  pairs: readonly GapPair[];
  places: KeyPlaces;
}

class TranscriptIndex {
  readonly keys: readonly WordKey[];
  readonly places: KeyPlaces;
  readonly #words: Words;
  #everyGap?: Gaps;
  #fillers?: readonly boolean[];
  #pairedGaps?: Gaps & { changed: string };

  constructor(words: Words) {
    this.#words = words;
    this.keys = words.map(overrideKey);
    this.places = new KeyPlaces(this.keys);
  }

  gaps(fillerWords: boolean, overrides: WordEdits['overrides']): Gaps {
    if (!fillerWords) {
      this.#everyGap ??= this.#measure(() => false);
      return this.#everyGap;
    }
    this.#fillers ??= this.#words.map((word) => isFiller(word.text));
    const fillers = this.#fillers;
    // Nearly no correction turns a word into a filler or back: only those that do cost a new walk.
    const changed = new Set<number>();
    for (const [key, text] of Object.entries(overrides))
      for (const i of this.places.of(key)) if (isFiller(text) !== fillers[i]) changed.add(i);
    const name = [...changed].sort((a, b) => a - b).join();
    if (this.#pairedGaps?.changed !== name)
      this.#pairedGaps = { ...this.#measure((i) => fillers[i] !== changed.has(i)), changed: name };
    return this.#pairedGaps;
  }

  #measure(isTransparent: (i: number) => boolean): Gaps {
    const pairs: GapPair[] = [];
    const keys: GapKey[] = [];
    let left = -1;
    for (let i = 0; i < this.keys.length; i++) {
      if (isTransparent(i)) continue;
      if (left >= 0) {
        pairs.push([left, i]);
        keys.push(`${this.keys[left]}>${this.keys[i]}`);
      }
      left = i;
    }
    return { pairs, places: new KeyPlaces(keys) };
  }
}

/** The look-up tables of a transcript, built once per list: an edit then costs what it touches, not every word. */
export const transcriptIndex = weakly((words: Words) => new TranscriptIndex(words));
