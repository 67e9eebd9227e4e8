/** On the global object: the page and the bridge's script are bundled apart, and would else each write it out. */
const MEMO = Symbol.for('tessary.wordsJson');
const holder = globalThis as { [MEMO]?: WeakMap<object, string> };

/** A transcript as JSON, written out only once: it is most of what gets saved, and hardly ever changes. */
export function wordsJson(words: readonly unknown[]): string {
  holder[MEMO] ??= new WeakMap();
  const json = holder[MEMO].get(words) ?? JSON.stringify(words);
  holder[MEMO].set(words, json);
  return json;
}
