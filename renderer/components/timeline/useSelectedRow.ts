import { type RefObject, useEffect, useRef } from 'react';

/** For a row of the dock: it scrolls into sight when it is selected. */
export function useSelectedRow(isSelected: boolean): RefObject<HTMLDivElement | null> {
  const row = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isSelected) row.current?.scrollIntoView({ block: 'nearest' });
  }, [isSelected]);
  return row;
}
