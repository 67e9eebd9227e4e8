import { type RefObject, useEffect } from 'react';

/** Above the first row and below the last. */
const ROOM_PX = 6;

/**
 * Asks for the room that the rows need. Where there is none, it marks the dock's body where rows lie out of sight above or
 * below, and brings a row into sight that comes later than the others.
 */
export function useRowsInSight(
  body: RefObject<HTMLElement | null>,
  rows: RefObject<HTMLElement | null>,
  hasRows: boolean,
  askRoom: (missingPx: number) => void,
): void {
  useEffect(() => {
    const list = rows.current!;
    const scroller = list.parentElement!;
    const mark = () => {
      const [inner, outer] = [list.getBoundingClientRect(), scroller.getBoundingClientRect()];
      if (hasRows && inner.height > outer.height) askRoom(inner.height - outer.height);
      body.current!.toggleAttribute('data-more-above', outer.top - inner.top > ROOM_PX);
      body.current!.toggleAttribute('data-more-below', inner.bottom - outer.bottom > ROOM_PX);
    };
    const sizes = new ResizeObserver(mark);
    for (const element of [list, scroller]) sizes.observe(element);
    scroller.addEventListener('scroll', mark, { passive: true });
    return () => {
      sizes.disconnect();
      scroller.removeEventListener('scroll', mark);
    };
  }, [body, rows, hasRows, askRoom]);

  useEffect(() => {
    if (!hasRows) return;
    // Those of the framing come and go with the playhead and the zoom: the dock would scroll while a clip plays.
    const lasting = (rows: NodeList) => ([...rows] as HTMLElement[]).filter(({ dataset }) => !dataset.lane);
    const watcher = new MutationObserver((changes) => {
      const came = changes.flatMap(({ addedNodes }) => lasting(addedNodes));
      const gone = changes.flatMap(({ removedNodes }) => lasting(removedNodes));
      // A row that takes another's place isn't new.
      if (came.length > gone.length) came.at(-1)!.scrollIntoView({ block: 'nearest' });
    });
    watcher.observe(rows.current!, { childList: true });
    return () => watcher.disconnect();
  }, [rows, hasRows]);
}
