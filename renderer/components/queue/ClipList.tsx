import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import styles from './ClipList.module.css';

/** From one row to the next, unless the list says more. */
const ROW_PX = 58;
/** Drawn beyond each end of the view: Tab and the arrows find a row to go to, and a fast scroll no gap. */
const SPARE_ROWS = 4;

interface ClipListProps<C> {
  label: string;
  clips: readonly C[];
  selectedId: string | null | undefined;
  rowPx?: (clip: C) => number;
  /** A `ClipRow` with its key. */
  row: (clip: C) => ReactNode;
  /** Under the list, and in sight however long it is. */
  children: ReactNode;
}

/** Only the rows in sight exist: laying out hundreds takes several frames at every change. */
export function ClipList<C extends { id: string }>(props: ClipListProps<C>) {
  const { label, clips, selectedId, row, rowPx = () => ROW_PX, children } = props;
  const topOf = (index: number) => clips.slice(0, index).reduce((sum, clip) => sum + rowPx(clip), 0);
  const view = useRef<HTMLDivElement>(null);
  const selectedAt = clips.findIndex(({ id }) => id === selectedId);
  const [topRow, setTopRow] = useState(0);
  const follow = () => {
    let above = view.current!.scrollTop;
    const top = clips.findIndex((clip) => {
      above -= rowPx(clip);
      return above < 0;
    });
    setTopRow(Math.max(0, top));
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: only when the list comes up; later the user scrolls.
  useLayoutEffect(() => {
    if (selectedAt <= 0) return;
    const element = view.current!;
    const below = topOf(selectedAt + 1) - element.clientHeight;
    if (below > 0) element.scrollTop = below + element.clientHeight / 2;
    follow();
  }, []);

  // No list is higher than the screen, so that a window which grows finds its rows.
  const inView = Math.ceil(Math.max(screen.height, innerHeight) / ROW_PX);
  const first = Math.max(0, Math.min(topRow, clips.length - 1) - SPARE_ROWS);
  const drawn = clips.slice(first, topRow + inView + SPARE_ROWS);
  const gridTemplateRows = drawn.map((clip) => `${rowPx(clip)}px`).join(' ');
  const style = { gridTemplateRows, height: topOf(clips.length), paddingTop: topOf(first) };
  return (
    <>
      <div ref={view} className={styles.view} onScroll={follow}>
        {clips.length > 0 && (
          <ul aria-label={label} style={style}>
            {drawn.map(row)}
          </ul>
        )}
      </div>
      <div className={styles.foot}>{children}</div>
    </>
  );
}
