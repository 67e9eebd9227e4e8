/** In pixels: less than anybody sees. */
const TOLERANCE = 0.02;

/** Values that run on in a straight line from a frame on. */
interface Line {
  from: number;
  value: number;
  slope: number;
}

/** The fewest straight lines that stay within the tolerance of one value for each frame. */
export function straightLines(values: readonly number[], tolerance: number): Line[] {
  const lines: Line[] = [];
  for (let from = 0; from < values.length; ) {
    const value = values[from]!;
    let [low, high] = [Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY];
    let next = from + 1;
    for (; next < values.length; next++) {
      const [lowest, highest] = [-tolerance, tolerance].map(
        (by) => (values[next]! + by - value) / (next - from),
      );
      if (lowest! > high || highest! < low) break;
      [low, high] = [Math.max(low, lowest!), Math.min(high, highest!)];
    }
    const slope = low <= 0 && high >= 0 ? 0 : (low + high) / 2;
    lines.push({ from, value, slope: Number.isFinite(slope) ? slope : 0 });
    from = next;
  }
  return lines;
}

const short = (value: number, digits: number): string => String(Number(value.toFixed(digits)));

function branch(lines: readonly Line[], n: string): string {
  const [first] = lines;
  if (lines.length === 1 && first) {
    const value = short(first.value, 3);
    return first.slope === 0 ? value : `(${value}+${short(first.slope, 6)}*(${n}-${first.from}))`;
  }
  // Halving: ffmpeg gives up on deeply nested expressions, and works each out for every frame.
  const middle = lines.length >> 1;
  return `if(lt(${n},${lines[middle]!.from}),${branch(lines.slice(0, middle), n)},${branch(lines.slice(middle), n)})`;
}

/** One value for each frame, as an ffmpeg expression of the frame's number, which most filters call `n`. */
export const frameExpression = (values: readonly number[], n = 'n'): string =>
  branch(straightLines(values, TOLERANCE), n);
