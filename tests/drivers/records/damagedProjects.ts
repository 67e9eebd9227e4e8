import fc from 'fast-check';
import { withValue } from './projectDrafts.ts';

const pathsIn = (value: unknown, at = ''): string[] =>
  typeof value === 'object' && value !== null
    ? Object.entries(value).flatMap(([key, inner]) => [at + key, ...pathsIn(inner, `${at}${key}.`)])
    : [];

const AWKWARD = [
  ...[
    undefined,
    null,
    true,
    {},
    [],
    [null],
    { start: 3, end: 1 },
    '',
    '$& $1',
    '__proto__',
    'x'.repeat(6000),
  ],
  ...[0, -1, 0.5, 1e9, 1e308, -1e308],
  ...[
    'red;background:url(http://elsewhere.example/)',
    '"}</style><img src=x>',
    '/etc/passwd',
    '\\\\host\\share\\a.mp4',
  ],
];

/** The text of a project file with a few of its values replaced by awkward ones, and now and then cut short. */
export const damaged = (file: object): fc.Arbitrary<string> =>
  fc
    .tuple(
      fc.array(fc.tuple(fc.constantFrom(...pathsIn(file)), fc.constantFrom(...AWKWARD)), {
        minLength: 1,
        maxLength: 3,
      }),
      fc.oneof(
        { weight: 19, arbitrary: fc.constant(1) },
        { weight: 1, arbitrary: fc.double({ min: 0, max: 1, noNaN: true }) },
      ),
    )
    .map(([changes, share]) => {
      const text = JSON.stringify(
        changes.reduce((record, [path, value]) => withValue(record, path, value), file),
      );
      return text.slice(0, Math.ceil(text.length * share));
    });
