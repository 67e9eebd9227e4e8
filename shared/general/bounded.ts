/** The work's answer, or `fallback` once `ms` have passed. The work goes on; its late answer or failure is ignored. */
export function bounded<T, F>(work: Promise<T>, ms: number, fallback: F): Promise<T | F> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => resolve(fallback), ms);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
