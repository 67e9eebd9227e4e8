import type { StepId } from '../modes/steps.ts';
import type { LeftTab } from './panelLayout.ts';

interface LeftTabChoice {
  hasTabs: boolean;
  chosen: LeftTab | null;
  /** What the step opened on earlier. */
  latched: LeftTab | null;
  hasTranscript: boolean;
}

export function resolveLeftTab({ hasTabs, chosen, latched, hasTranscript }: LeftTabChoice): LeftTab {
  if (!hasTabs) return 'transcript';
  return chosen ?? latched ?? (hasTranscript ? 'transcript' : 'media');
}

/** Remembered until the page reloads, so that the tab doesn't switch under the user when the transcript arrives. */
const latchedTabs = new Map<StepId, LeftTab>();

export const getLatchedTab = (step: StepId): LeftTab | null => latchedTabs.get(step) ?? null;
export const setLatchedTab = (step: StepId, tab: LeftTab): void => {
  latchedTabs.set(step, tab);
};
