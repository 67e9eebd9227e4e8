const SMALL =
  'zero one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen'.split(
    ' ',
  );
const TENS = 'twenty thirty forty fifty sixty seventy eighty ninety'.split(' ');
const POWERS = [
  [1e12, 'trillion'],
  [1e9, 'billion'],
  [1e6, 'million'],
  [1e3, 'thousand'],
  [100, 'hundred'],
] as const;
const ORDINALS: Record<string, string> = {
  one: 'first',
  two: 'second',
  three: 'third',
  five: 'fifth',
  eight: 'eighth',
  nine: 'ninth',
  twelve: 'twelfth',
};

function cardinal(value: number): string {
  const rest = (left: number): string => (left > 0 ? ` ${cardinal(left)}` : '');
  if (value < 20) return SMALL[value]!;
  if (value < 100) return TENS[Math.floor(value / 10) - 2] + rest(value % 10);
  const [size, name] = POWERS.find(([size]) => value >= size)!;
  return `${cardinal(Math.floor(value / size))} ${name}${rest(value % size)}`;
}

const oneByOne = (digits: string): string => [...digits].map((digit) => SMALL[Number(digit)]).join(' ');

/** As years, prices and rooms are said: "nineteen oh five", "three fifty", "fifteen hundred". */
function inPairs(value: number): string {
  const low = value % 100;
  return `${cardinal(Math.floor(value / 100))} ${low === 0 ? 'hundred' : `${low < 10 ? 'oh ' : ''}${cardinal(low)}`}`;
}

const ordinal = (said: string): string =>
  said.replace(/\w+$/, (last) => ORDINALS[last] ?? `${last.replace(/y$/, 'ie')}th`);

/** The ways in which people say "1,500", "2.5", "21st" or "80s", the usual one first. */
export function readNumber(written: string): string[] {
  const [, digits = '', decimals, ending] = /^(\d+)(?:\.(\d+))?(\D*)/.exec(written.replaceAll(',', '')) ?? [];
  const value = Number(digits);
  if (digits.length > 15) return [oneByOne(digits)];
  const whole = cardinal(value);
  if (decimals)
    return [`${whole} point ${oneByOne(decimals)}`, `${whole} ${cardinal(Number(decimals.slice(0, 2)))}`];
  if (ending && ending !== 's') return [ordinal(whole)];
  const ways = [
    whole,
    whole
      .replace(/^one (?=\w)/, 'a ')
      .replace(/(hundred|thousand) (?!.*hundred|thousand|million)/, '$1 and '),
    ...(value >= 100 && value < 10_000 ? [inPairs(value)] : []),
    oneByOne(digits),
    oneByOne(digits).replaceAll('zero', 'oh'),
  ];
  return [...new Set(ending ? ways.map((way) => `${way.replace(/y$/, 'ie')}s`) : ways)];
}
