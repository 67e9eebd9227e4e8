import { type CSSProperties, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import styles from './ClipList.module.css';

/** From one row to the next. */
const ROW_PX = 58;
/** Drawn beyond each end of the view: Tab and the arrows find a row to go to, and a fast scroll no gap. */
const SPARE_ROWS = 4;

export interface ClipListProps<C> {
  label: string;
  clips: readonly C[];
  selectedId: string | null | undefined;
  /** A `ClipRow` with its key. */
  row: (clip: C) => ReactNode;
  /** Under the list, and in sight however long it is. */
  children: ReactNode;
}

/** Only the rows in sight exist: laying out hundreds takes several frames at every change. */
export function ClipList<C extends { id: string }>(props: ClipListProps<C>) {
  const { label, clips, selectedId, row, children } = props;
  const view = useRef<HTMLDivElement>(null);
  const selectedAt = clips.findIndex(({ id }) => id === selectedId);
  const [topRow, setTopRow] = useState(0);
  const follow = () => setTopRow(Math.floor(view.current!.scrollTop / ROW_PX));

  // biome-ignore lint/correctness/useExhaustiveDependencies: only when the list comes up; later the user scrolls.
  useLayoutEffect(() => {
    if (selectedAt <= 0) return;
    const element = view.current!;
    const below = (selectedAt + 1) * ROW_PX - element.clientHeight;
    if (below > 0) element.scrollTop = below + element.clientHeight / 2;
    follow();
  }, []);

  // No list is higher than the screen, so that a window which grows finds its rows.
  const inView = Math.ceil(Math.max(screen.height, innerHeight) / ROW_PX);
  const first = Math.max(0, Math.min(topRow, clips.length - 1) - SPARE_ROWS);
  const style = { '--row': `${ROW_PX}px`, height: clips.length * ROW_PX, paddingTop: first * ROW_PX };
  return (
    <>
      <div ref={view} className={styles.view} onScroll={follow}>
        {clips.length > 0 && (
          <ul aria-label={label} style={style as CSSProperties}>
            {clips.slice(first, topRow + inView + SPARE_ROWS).map(row)}
          </ul>
        )}
      </div>
      <div className={styles.foot}>{children}</div>
    </>
  );
}
