export type InterviewRole = 'wide' | 'interviewer' | 'interviewee' | 'none';

/** What a camera of an interview shows, in the order in which it is offered. */
export const INTERVIEW_ROLES: readonly { key: InterviewRole; label: string; hint: string }[] = [
  {
    key: 'wide',
    label: 'Wide',
    hint: 'Shows both people. The cut goes here when they talk over each other.',
  },
  { key: 'interviewer', label: 'Interviewer', hint: 'The person asking the question.' },
  { key: 'interviewee', label: 'Interviewee', hint: 'The person answering.' },
  { key: 'none', label: '—', hint: 'Not used by the cut.' },
];

export const isInterviewRole = (value: unknown): value is InterviewRole =>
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

export const wideIndexOf = (roles: readonly InterviewRole[]): number | null => {
  const index = roles.indexOf('wide');
  return index < 0 ? null : index;
};

/** One role for each camera: one wide, and an interviewer, an interviewee or one of each. */
export function areRolesUsable(roles: unknown, cameraCount: number): roles is InterviewRole[] {
  if (!Array.isArray(roles) || roles.length !== cameraCount || !roles.every(isInterviewRole)) return false;
  const used = roles.filter((role) => role !== 'none');
  return used.includes('wide') && used.length > 1 && new Set(used).size === used.length;
}
