import type { StreetInterviewOptions } from '../../../shared/looks/streetOptions.ts';

const funnelSteps = [
  {
    id: 'title',
    prompt: 'What is this video called?',
    hint: 'A few words. It goes on the clip, and you can drag it anywhere.',
  },
  {
    id: 'question',
    prompt: 'What did you ask people?',
    hint: 'The question itself, word for word. It goes on every clip.',
  },
  { id: 'image', prompt: 'Show them a picture?', hint: 'Optional. It comes on at the start of every clip.' },
  {
    id: 'animation',
    prompt: 'How should it come on?',
    hint: "The picture's entrance. You can change it later.",
  },
] as const;

export type WizardStep = (typeof funnelSteps)[number]['id'];

export const canAdvance = (step: WizardStep, options: StreetInterviewOptions): boolean =>
  step === 'title'
    ? options.questionTitle.trim() !== ''
    : step !== 'question' || options.questionText.trim() !== '';

export const firstIncomplete = (options: StreetInterviewOptions): WizardStep =>
  funnelSteps.find(({ id }) => !canAdvance(id, options))?.id ?? 'image';

/** The steps that these options need, and the place of one among them. A step that fell away counts as the last. */
export function funnelPosition(step: WizardStep, options: StreetInterviewOptions) {
  const steps = funnelSteps.filter(({ id }) => id !== 'animation' || options.referenceImagePath);
  const found = steps.findIndex(({ id }) => id === step);
  const index = found < 0 ? steps.length - 1 : found;
  return {
    steps,
    index,
    shown: steps[index]!,
    prevStep: steps[index - 1]?.id,
    nextStep: steps[index + 1]?.id,
  };
}
