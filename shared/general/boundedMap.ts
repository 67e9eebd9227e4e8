/** A map that forgets its oldest entries; setting a key again makes it the newest. */
export class BoundedMap<Key, Value> {
  readonly #entries = new Map<Key, Value>();
  readonly #limit: number;
  readonly #onEvict: ((key: Key, value: Value) => void) | undefined;

  /** `onEvict` hears of each entry that has to make room. */
  constructor(limit: number, onEvict?: (key: Key, value: Value) => void) {
    this.#limit = limit;
    this.#onEvict = onEvict;
  }

  get(key: Key): Value | undefined {
    return this.#entries.get(key);
  }

  /** Reads an entry and makes it the newest. */
  touch(key: Key): Value | undefined {
    const value = this.#entries.get(key);
    if (value !== undefined) this.set(key, value);
    return value;
  }

  keys(): Key[] {
    return [...this.#entries.keys()];
  }

  delete(key: Key): boolean {
    return this.#entries.delete(key);
  }

  set(key: Key, value: Value): void {
    this.#entries.delete(key);
    this.#entries.set(key, value);
    for (const [oldest, evicted] of this.#entries) {
      if (this.#entries.size <= this.#limit) return;
      this.#entries.delete(oldest);
      this.#onEvict?.(oldest, evicted);
    }
  }
}
