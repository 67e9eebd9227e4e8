/** Carries requests to the one mounted component that shows them. */
export function receiverSlot<Request>() {
  let receiver: ((request: Request) => void) | null = null;
  return {
    /** Unregistering does nothing if another has replaced it. */
    receive(next: (request: Request) => void): () => void {
      receiver = next;
      return () => {
        if (receiver === next) receiver = null;
      };
    },
    isMounted: (): boolean => receiver !== null,
    /** False when nothing is mounted to show it. */
    send(request: Request): boolean {
      receiver?.(request);
      return receiver !== null;
    },
  };
}
