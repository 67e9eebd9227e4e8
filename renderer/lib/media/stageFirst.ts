const awaited = new Map<string, Promise<void>>();

/** Tells that the stage waits for a file's first picture; answers the way to end that. */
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

/** Whatever else decodes the file waits for this: side by side, the stage's copy comes at half the speed. */
export const afterStage = async (path: string): Promise<void> => awaited.get(path);
