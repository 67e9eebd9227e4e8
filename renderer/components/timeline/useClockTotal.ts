import { type RefObject, useCallback, useLayoutEffect, useRef, useState } from 'react';
import { fmtDuration } from '../../lib/format/fmtDuration.ts';
import { trailingWriter } from '../../lib/timeline/trailingWriter.ts';
import { DASH } from './DockToolbar.tsx';

/** A total that changed with every move of a drag couldn't be read. */
const DRAFT_TOTAL_MS = 100;

/** The element that shows the timeline's length, and the way to show a drag's length in it for a while. */
export function useClockTotal(
  totalSec: number | null,
): [RefObject<HTMLElement | null>, (draftSec: number | null) => void] {
  const element = useRef<HTMLElement>(null);
  const real = useRef(totalSec);
  real.current = totalSec;
  const [writer] = useState(() =>
    trailingWriter((sec: number | null) => {
      const text = sec === null ? DASH : fmtDuration(sec);
      if (element.current && element.current.textContent !== text) element.current.textContent = text;
    }, DRAFT_TOTAL_MS),
  );
  useLayoutEffect(() => {
    writer.flush(totalSec);
    return writer.cancel;
  }, [writer, totalSec]);
  const showDraft = useCallback(
    (draftSec: number | null) => (draftSec === null ? writer.flush(real.current) : writer.push(draftSec)),
    [writer],
  );
  return [element, showDraft];
}
