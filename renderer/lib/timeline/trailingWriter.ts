/** Writes at most once per interval, and always the value that was pushed last. */
export function trailingWriter<T>(write: (value: T) => void, intervalMs: number) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let latest: T;

  function cancel(): void {
    clearTimeout(timer);
    timer = undefined;
  }

  function flush(value: T): void {
    cancel();
    write(value);
  }

  return {
    push(value: T): void {
      latest = value;
      timer ??= setTimeout(() => flush(latest), intervalMs);
    },
    flush,
    cancel,
  };
}
