/** The result when it settles within the time, else the fallback; the work itself goes on. */
export async function bounded<T, F>(pending: Promise<T>, limitMs: number, fallback: F): Promise<T | F> {
  let timer: NodeJS.Timeout | undefined;
  const tooLate = new Promise<F>((resolve) => {
    timer = setTimeout(resolve, limitMs, fallback);
  });
  try {
    return await Promise.race([pending, tooLate]);
  } finally {
    clearTimeout(timer);
  }
}
