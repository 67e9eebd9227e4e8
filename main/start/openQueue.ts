interface OpenQueue {
  push(path: string): void;
  setReady(ready: boolean): void;
  pending(): string[];
}

/** Project files waiting for a page that can open them; `deliver` answers whether it could hand one over. */
export function createOpenQueue(deliver: (path: string) => boolean): OpenQueue {
  let waiting: string[] = [];
  let ready = false;
  const drain = () => {
    while (ready && waiting.length > 0 && deliver(waiting[0]!)) waiting = waiting.slice(1);
  };
  return {
    push(path) {
      waiting = [...waiting, path];
      drain();
    },
    setReady(value) {
      ready = value;
      drain();
    },
    pending: () => [...waiting],
  };
}
