import { useEffect } from 'react';
import { getLatchedTab, resolveLeftTab, setLatchedTab } from '../../lib/layout/leftTab.ts';
import type { LeftTab } from '../../lib/layout/panelLayout.ts';
import type { StepId } from '../../lib/modes/steps.ts';

export interface TabChoice {
  step: StepId;
  hasTabs: boolean;
  chosen: LeftTab | null;
  hasTranscript: boolean;
}

/** The left tab to show. What a step opens on by itself, it keeps until the user picks one. */
export function useResolvedTab({ step, hasTabs, chosen, hasTranscript }: TabChoice): LeftTab {
  const tab = resolveLeftTab({ hasTabs, chosen, latched: getLatchedTab(step), hasTranscript });
  const latches = hasTabs && chosen === null;
  useEffect(() => {
    if (latches) setLatchedTab(step, tab);
  }, [latches, step, tab]);
  return tab;
}
