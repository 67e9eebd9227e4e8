import { useCallback, useRef, useState } from 'react';
import type { StepId } from '../../lib/modes/steps.ts';
import { defaultPanel } from '../../lib/shell/panelLayout.ts';

/**
 * A dock whose height nobody has chosen grows to show all its rows. It stays so for as long as the page: rows come and go
 * with the playhead, and the stage would change its size each time. Answers the height, and who hears of missing pixels.
 */
export function useGrownDock(step: StepId, storedH: number) {
  const [grown, setGrown] = useState<Partial<Record<StepId, number>>>({});
  const isChosen = storedH !== defaultPanel(step).timelineH;
  /** As shown, where the window may leave room for less. */
  const shownPx = useRef(storedH);
  const grow = useCallback(
    (missingPx: number) =>
      setGrown((now) => {
        const neededH = Math.ceil(shownPx.current + missingPx);
        return neededH > (now[step] ?? 0) ? { ...now, [step]: neededH } : now;
      }),
    [step],
  );
  return { timelineH: isChosen ? storedH : Math.max(storedH, grown[step] ?? 0), shownPx, grow };
}
