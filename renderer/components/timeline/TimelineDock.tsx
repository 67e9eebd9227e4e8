import { type PointerEvent, type ReactNode, use, useCallback, useLayoutEffect, useMemo, useRef } from 'react';
import { clamp } from '../../../shared/general/clamp.ts';
import { fmtClock } from '../../lib/format/fmtClock.ts';
import { type Playback, shownTime, togglePlaying } from '../../lib/player/transport.ts';
import { isPlainPress } from '../../lib/pointer/pointerDrag.ts';
import type { DockSource } from '../../lib/timeline/dockStatus.ts';
import { nudgeTarget } from '../../lib/timeline/nudgeTarget.ts';
import { playheadPlacement } from '../../lib/timeline/playheadPlacement.ts';
import { pxToTime } from '../../lib/timeline/viewWindow.ts';
import { usePointerDrag } from '../controls/usePointerDrag.ts';
import { useSize } from '../controls/useSize.ts';
import { DASH, DockToolbar } from './DockToolbar.tsx';
import { type DockActions, DockContext } from './dockContext.ts';
import { DockRoom } from './dockRoom.ts';
import { OverviewStrip } from './OverviewStrip.tsx';
import styles from './TimelineDock.module.css';
import { TimelineRuler } from './TimelineRuler.tsx';
import { useClockTotal } from './useClockTotal.ts';
import { useDockKeys } from './useDockKeys.ts';
import { useHandTool } from './useHandTool.ts';
import { useRowsInSight } from './useRowsInSight.ts';
import { useTimelineZoom } from './useTimelineZoom.ts';
import { useTransportFrame } from './useTransportFrame.ts';

/** `children`, `tools` and `overview` are drawn only while the dock is interactive, and may call `useDock`. */
interface TimelineDockProps {
  source: DockSource;
  playback: Playback;
  /** The seek of rows, tools and arrow keys, where it isn't the transport's own. */
  seek?: (sec: number) => void;
  pausesOnScrub?: boolean;
  /** Named lanes stand over the track. Where the rows don't all fit, the last ones are in sight at first. */
  hasLanes?: boolean;
  /** The row that stays in sight while the others scroll. */
  kept?: 'first' | 'last';
  tools?: ReactNode;
  /** Drawn inside the overview strip. */
  overview?: ReactNode;
  /** The rows, from top to bottom. */
  children?: ReactNode;
}

const ignore = (): void => {};

/** The timeline under the stage: toolbar, ruler, playhead and overview around the rows that a mode gives it. */
export function TimelineDock(props: TimelineDockProps) {
  const { source, playback, hasLanes, kept, tools, overview, children } = props;
  const { durationSec, cacheKey, status } = source;
  const { transport } = playback;
  const live = status.interactive && durationSec > 0;

  const dock = useRef<HTMLDivElement>(null);
  const body = useRef<HTMLDivElement>(null);
  const ruler = useRef<HTMLDivElement>(null);
  const line = useRef<HTMLDivElement>(null);
  const clock = useRef<HTMLElement>(null);
  const rows = useRef<HTMLDivElement>(null);
  // Measured above the rows: their scroll bar lies in the inset, and they stay under the ruler when it comes.
  const [gauge, { width: widthPx }] = useSize<HTMLDivElement>();
  const zoom = useTimelineZoom({ lengthSec: durationSec, widthPx, origin: ruler, body, cacheKey });
  const { window, scale } = zoom;
  const [total, showDraftTotal] = useClockTotal(live ? durationSec : null);
  const hand = useHandTool(zoom.panByPx, () => live && togglePlaying(transport));

  const askRoom = use(DockRoom);
  // Of cameras there may be any number: their rows scroll.
  useRowsInSight(body, rows, live && widthPx > 0, hasLanes ? askRoom : ignore);

  const latest = useRef({ props, zoom, live });
  latest.current = { props, zoom, live };

  const actions = useMemo((): DockActions => {
    const transportNow = () => latest.current.props.playback.transport;
    const timeAt = (clientX: number) =>
      pxToTime(clientX - (ruler.current?.getBoundingClientRect().left ?? 0), latest.current.zoom.scale);
    return {
      timeAt,
      showDraftTotal,
      seek: (sec) => (latest.current.props.seek ?? transportNow().seek)(sec),
      scrubTo: (clientX) =>
        transportNow().seek(clamp(timeAt(clientX), 0, latest.current.props.source.durationSec)),
      setWindow: (next) => latest.current.zoom.setWindow(next),
      sides: () => dock.current!.getBoundingClientRect(),
      pauseForScrub() {
        if (latest.current.props.pausesOnScrub && transportNow().playing()) transportNow().pause();
      },
    };
  }, [showDraftTotal]);
  const view = useMemo(
    () => ({ ...actions, scale, window, durationSec, widthPx }),
    [actions, scale, window, durationSec, widthPx],
  );

  /** Straight into the elements: this runs every frame. */
  const draw = useCallback((sec: number) => {
    if (!line.current || !clock.current || !ruler.current) return;
    const { zoom, live } = latest.current;
    const { left, visible } = playheadPlacement({ t: sec, scale: zoom.scale, window: zoom.window, live });
    line.current.style.transform = `translateX(${left}px)`;
    line.current.style.visibility = visible ? 'visible' : 'hidden';
    // Writing the same text again would still cost a layout.
    const text = live ? fmtClock(sec) : DASH;
    if (clock.current.textContent === text) return;
    clock.current.textContent = text;
    ruler.current.setAttribute('aria-valuenow', String(live ? Math.floor(sec) : 0));
  }, []);
  useTransportFrame(playback, draw);
  useLayoutEffect(() => {
    // A shorter cut must not leave the playhead behind its end.
    if (live && transport.currentTime() > durationSec) transport.seek(durationSec);
    draw(shownTime(transport));
  });

  function step(direction: -1 | 1, big: boolean): void {
    if (!live) return;
    actions.pauseForScrub();
    actions.seek(nudgeTarget(transport.currentTime(), durationSec, direction, big));
  }
  useDockKeys(zoom, step);

  const startDrag = usePointerDrag();
  function scrub(event: PointerEvent<HTMLElement>): void {
    if (!live || !isPlainPress(event) || event.defaultPrevented) return;
    actions.pauseForScrub();
    actions.scrubTo(event.clientX);
    startDrag(event, { onMove: ({ clientX }) => actions.scrubTo(clientX) });
  }

  return (
    <DockContext value={view}>
      <div ref={dock} className={styles.dock} data-lanes={hasLanes || undefined} data-kept={kept}>
        <DockToolbar playback={playback} live={live} status={status} zoom={zoom} clock={clock} total={total}>
          {live && tools}
        </DockToolbar>
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for form fields. */}
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: Space and the zoom keys act on it. */}
        <div ref={body} className={styles.body} role="group" aria-label="Timeline" tabIndex={0} {...hand}>
          <div ref={gauge} className={styles.inset}>
            <TimelineRuler
              ref={ruler}
              window={window}
              scale={scale}
              lengthSec={durationSec}
              disabled={!live}
              onScrub={scrub}
              onStep={step}
            />
          </div>
          <div className={styles.scroller}>
            <div ref={rows} className={styles.rows} style={{ width: widthPx }} onPointerDown={scrub}>
              {live && widthPx > 0 && children}
              {status.hint && <p className={styles.hint}>{status.hint}</p>}
            </div>
          </div>
          <div ref={line} className={styles.playhead} data-playhead aria-hidden="true" />
        </div>
        <OverviewStrip lengthSec={durationSec} window={window} onWindow={zoom.setWindow} disabled={!live}>
          {live && overview}
        </OverviewStrip>
      </div>
    </DockContext>
  );
}
