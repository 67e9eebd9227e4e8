/** Binary search: the index of the first item that passes, where all failing items come first; else `to`. */
export function firstWhere<T>(
  items: ArrayLike<T>,
  test: (item: T) => boolean,
  from = 0,
  to = items.length,
): number {
  let low = from;
  let high = to;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (test(items[middle]!)) high = middle;
    else low = middle + 1;
  }
  return low;
}
