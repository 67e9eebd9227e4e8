export type InterviewRole = 'wide' | 'interviewer' | 'interviewee' | 'none';

/** What a camera of an interview shows, in the order in which it is offered. */
const INTERVIEW_ROLES: readonly { key: InterviewRole; label: string; hint: string }[] = [
  {
    key: 'wide',
    label: 'Wide',
    hint: 'Shows both people. The cut goes here when they talk over each other.',
  },
  { key: 'interviewer', label: 'Interviewer', hint: 'The person asking the question.' },
  { key: 'interviewee', label: 'Interviewee', hint: 'The person answering.' },
  { key: 'none', label: '—', hint: 'Not used by the cut.' },
];

const isInterviewRole = (value: unknown): value is InterviewRole =>
  INTERVIEW_ROLES.some(({ key }) => key === value);

/** The roles of a new rig of so many cameras. */
export function defaultRoles(count: number): InterviewRole[] {
  const roles: InterviewRole[] =
    count === 2 ? ['wide', 'interviewee'] : ['wide', 'interviewer', 'interviewee'];
  return Array.from({ length: Math.max(0, count) }, (_, camera) => roles[camera] ?? 'none');
}

export const rolesAfterAdd = (roles: readonly InterviewRole[], added: number): InterviewRole[] => [
  ...roles,
  ...Array<InterviewRole>(Math.max(0, added)).fill('none'),
];

export const rolesAfterRemove = (roles: readonly InterviewRole[], index: number): InterviewRole[] =>
  roles.filter((_, camera) => camera !== index);

/** What is wrong with a rig's roles, or null: it needs one wide, and an interviewer, an interviewee or one of each. */
export function validateRoles(roles: readonly InterviewRole[]): string | null {
  const count = (wanted: InterviewRole): number => roles.filter((role) => role === wanted).length;
  if (count('wide') !== 1) return 'Pick exactly one Wide camera — it is what the cut falls back to.';
  if (count('interviewer') > 1) return 'Only one camera can be the Interviewer.';
  if (count('interviewee') > 1) return 'Only one camera can be the Interviewee.';
  return count('interviewer') + count('interviewee') === 0
    ? 'Mark at least one camera as the Interviewer or the Interviewee.'
    : null;
}

/** Whether saved roles fit a rig of so many cameras. */
export const areRolesUsable = (roles: unknown, cameraCount: number): roles is InterviewRole[] =>
  Array.isArray(roles) &&
  roles.length === cameraCount &&
  roles.every(isInterviewRole) &&
  validateRoles(roles) === null;
