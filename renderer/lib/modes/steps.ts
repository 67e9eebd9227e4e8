import type { ProjectMode } from '../../../shared/records/projectFile.ts';

/** A place on the mode rail; Edit and Folder share one. */
export type StepId = Exclude<ProjectMode, 'bulk'>;

interface Step {
  id: StepId;
  label: string;
  /** What it is for, in one line. */
  job: string;
  beta?: true;
}

/** As the rail shows the modes, with Folder after Edit. */
const MODE_LABEL: Readonly<Record<ProjectMode, string>> = {
  clips: 'Clips',
  street: 'Street interview',
  edit: 'Edit',
  bulk: 'Folder',
  multicam: 'Multi-cam',
};

export const MODES_IN_ORDER = Object.keys(MODE_LABEL) as readonly ProjectMode[];

const STEP: Readonly<Record<StepId, Pick<Step, 'job' | 'beta'>>> = {
  clips: { job: 'One long recording in, the best short clips out' },
  street: { job: 'One question, many strangers — set it up once and cut every answer', beta: true },
  edit: { job: 'Style and export one clip, or a whole folder' },
  multicam: { job: 'Several cameras of the same session, cut automatically', beta: true },
};

/** In rail order. */
export const STEPS: readonly Step[] = (Object.keys(STEP) as StepId[]).map((id) => ({
  id,
  label: MODE_LABEL[id],
  ...STEP[id],
}));

/** Street interviews are complete, but not offered. */
const streetVisible = (): boolean => false;

export const visibleSteps = (): readonly Step[] =>
  streetVisible() ? STEPS : STEPS.filter(({ id }) => id !== 'street');

export const modeLabel = (mode: ProjectMode): string => MODE_LABEL[mode];

export const stepForMode = (mode: ProjectMode): StepId => (mode === 'bulk' ? 'edit' : mode);

export const isOffered = (mode: ProjectMode): boolean =>
  visibleSteps().some(({ id }) => id === stepForMode(mode));

/** The two modes of the Edit step. */
export type EditVariant = 'edit' | 'bulk';
export const FIRST_EDIT_VARIANT: EditVariant = 'edit';
export const isEditVariant = (mode: ProjectMode): mode is EditVariant => stepForMode(mode) === 'edit';

/** The Edit step leads back to whichever of its two modes was used last. */
export const modeForStep = (step: StepId, lastEditVariant: EditVariant): ProjectMode =>
  step === 'edit' ? lastEditVariant : step;
