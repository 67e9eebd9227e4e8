import { createAsk } from '../ask/createAsk.ts';
import type { StepId } from '../modes/steps.ts';
import type { LeftTab } from './panelLayout.ts';

const leftTab = createAsk<{ step: StepId; tab: LeftTab }>();
const rightPanel = createAsk<{ step: StepId }>();

/** Asks the shell to bring a left tab forward; it waits until the step is shown. */
export const askLeftTab = (step: StepId, tab: LeftTab): void => leftTab.ask({ step, tab });
export const askedLeftTab = leftTab.asked;
export const clearAskedLeftTab = leftTab.clear;
export const subscribeAskedLeftTab = leftTab.subscribe;

/** Asks the shell to open the right panel. */
export const askRightPanel = (step: StepId): void => rightPanel.ask({ step });
export const askedRightPanel = rightPanel.asked;
export const clearAskedRightPanel = rightPanel.clear;
export const subscribeAskedRightPanel = rightPanel.subscribe;
