/**
 * Makes a value once per object and remembers it for as long as that object lives. Records and lists are never
 * changed in place, so what was made of one stays true. Nest it for a value that comes from two of them.
 */
export function memoizeWeak<K extends object, V extends object>(make: (key: K) => V): (key: K) => V {
  const made = new WeakMap<K, V>();
  return (key) => {
    let value = made.get(key);
    if (!value) {
      value = make(key);
      made.set(key, value);
    }
    return value;
  };
}
