import { useEffect } from 'react';
import type { StepId } from '../../lib/modes/steps.ts';
import { getLatchedTab, resolveLeftTab, setLatchedTab } from '../../lib/shell/leftTab.ts';
import type { LeftTab } from '../../lib/shell/panelLayout.ts';

interface TabChoice {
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
