import { expect, test } from 'vitest';
import { defaultRoles, type InterviewRole, rolesAfterAdd, validateRoles } from './interviewRoles.ts';
import { DEFAULT_STREET_INTERVIEW, parseStreetInterviewOptions } from './streetOptions.ts';
import { fitRevealBox, revealCap } from './streetOverlays.ts';

test('a stored setup comes back within its limits', () => {
  for (const raw of [undefined, 'x', [], {}])
    expect(parseStreetInterviewOptions(raw)).toEqual(DEFAULT_STREET_INTERVIEW);
  expect(
    parseStreetInterviewOptions({
      mode: 'other',
      questionTitle: 'x'.repeat(250),
      questionText: 7,
      referenceImagePath: '',
      imageTransition: 'slide',
      minShotMs: 100,
      revealHoldSec: '3',
      imageStay: 0,
      titlePos: { cx: 2 },
      imagePos: [1],
      imageScale: 9,
    }),
  ).toEqual({
    ...DEFAULT_STREET_INTERVIEW,
    questionTitle: 'x'.repeat(200),
    minShotMs: 300,
    titlePos: { cx: 1, cy: 0.08 },
    imageScale: 3,
  });
});

test('the reveal picture fills its limits', () => {
  expect([1.5, 3].map(revealCap)).toEqual([
    { w: 1, h: 0.75 },
    { w: 1, h: 1 },
  ]);
  expect(fitRevealBox(100, 50, 800, 960)).toEqual({ w: 800, h: 400 });
  expect(fitRevealBox(0, 50, 800, 960)).toBeUndefined();
});

test('roles of a new rig', () => {
  expect([1, 2, 3, 4].map((count) => defaultRoles(count).join())).toEqual([
    'wide',
    'wide,interviewee',
    'wide,interviewer,interviewee',
    'wide,interviewer,interviewee,none',
  ]);
  expect(rolesAfterAdd(['wide'], -1)).toEqual(['wide']);
});

test.each<[InterviewRole[], unknown]>([
  [['wide', 'none', 'interviewee'], null],
  [['wide', 'wide', 'interviewer'], expect.stringContaining('exactly one Wide')],
  [
    ['wide', 'interviewer', 'interviewer', 'interviewee', 'interviewee'],
    expect.stringContaining('the Interviewer.'),
  ],
  [['wide', 'interviewee', 'interviewee'], expect.stringContaining('can be the Interviewee')],
  [['wide', 'none'], expect.stringContaining('at least one')],
])('the roles %j', (roles, problem) => expect(validateRoles(roles)).toEqual(problem));
