/*
 * Holds the panel layout of all steps, hands out the part of the current one and saves each
 * change. Requests from elsewhere arrive through two external stores and are merged into the same
 * state.
 */
import { useEffect, useState, useSyncExternalStore } from 'react';
import type { StepId } from '../../lib/modes/steps.ts';
import {
  askedLeftTab,
  askedRightPanel,
  clearAskedLeftTab,
  clearAskedRightPanel,
  subscribeAskedLeftTab,
  subscribeAskedRightPanel,
} from '../../lib/shell/panelAsks.ts';
import { openRightPanel, type PanelLayout, setPanel } from '../../lib/shell/panelLayout.ts';
import { loadLayout, saveLayout } from '../../lib/shell/storedLayout.ts';

/** The step's columns as the user left them. Other parts of the page may ask for one to be opened. */
export function useShellLayout(
  step: StepId,
  { hasTabs, hasRight }: { hasTabs: boolean; hasRight: boolean },
): [PanelLayout, (patch: Partial<PanelLayout>) => void] {
  const [layout, setLayout] = useState(loadLayout);
  useEffect(() => saveLayout(layout), [layout]);

  const leftTab = useSyncExternalStore(subscribeAskedLeftTab, askedLeftTab);
  useEffect(() => {
    // A request for another step, or for tabs that aren't there yet, stays pending; the effect
    // looks again when either changes.
    if (!leftTab || leftTab.step !== step || !hasTabs) return;
    // Taken once: left in place, it would reopen a column that the user has folded since.
    clearAskedLeftTab();
    setLayout((now) => setPanel(now, step, { leftTab: leftTab.tab, leftCollapsed: false }));
  }, [leftTab, step, hasTabs]);

  const rightPanel = useSyncExternalStore(subscribeAskedRightPanel, askedRightPanel);
  useEffect(() => {
    if (rightPanel?.step !== step || !hasRight) return;
    clearAskedRightPanel();
    setLayout((now) => openRightPanel(now, step));
  }, [rightPanel, step, hasRight]);

  // The updater form lets two patches in the same tick build on each other.
  return [layout[step], (patch) => setLayout((now) => setPanel(now, step, patch))];
}
