const awaited = new Map<string, Promise<void>>();

/** Marks the stage as waiting for a file's first frame; returns the function that ends the wait. */
export function stageAwaits(path: string): () => void {
  let release = (): void => {};
  const served = new Promise<void>((resolve) => {
    release = resolve;
  });
  awaited.set(path, served);
  return () => {
    if (awaited.get(path) === served) awaited.delete(path);
    release();
  };
}

/** Other decoding of the file waits for this; otherwise the stage's proxy would be encoded at half the speed. */
export const afterStage = async (path: string): Promise<void> => awaited.get(path);
