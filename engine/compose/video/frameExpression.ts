/** The allowed error in pixels, too small to see. */
const TOLERANCE = 0.02;

/** Values that run on in a straight line from a frame on. */
interface Line {
  from: number;
  value: number;
  slope: number;
}

/** The fewest straight lines that stay within the tolerance of one value for each frame. */
function straightLines(values: readonly number[], tolerance: number): Line[] {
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

/** Picks the last case that has begun, as a balanced tree of `if`: ffmpeg rejects deeply nested expressions. */
export function byFrame(cases: readonly { from: number; expression: string }[], n = 'n'): string {
  if (cases.length === 1) return cases[0]!.expression;
  const middle = cases.length >> 1;
  return `if(lt(${n},${cases[middle]!.from}),${byFrame(cases.slice(0, middle), n)},${byFrame(cases.slice(middle), n)})`;
}

const alongLine = ({ from, value, slope }: Line, n: string): string =>
  slope === 0 ? short(value, 3) : `(${short(value, 3)}+${short(slope, 6)}*(${n}-${from}))`;

/** One value for each frame, as an ffmpeg expression of the frame's number, which most filters call `n`. */
export const frameExpression = (values: readonly number[], n = 'n'): string =>
  byFrame(
    straightLines(values, TOLERANCE).map((line) => ({ from: line.from, expression: alongLine(line, n) })),
    n,
  );
