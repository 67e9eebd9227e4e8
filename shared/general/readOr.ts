/** What `read` answers, or the fallback when it throws. */
export function readOr<T, F = T>(read: () => T, fallback: F): T | F {
  try {
    return read();
  } catch {
    return fallback;
  }
}
