import { type PointerEvent, useCallback, useLayoutEffect, useRef } from 'react';
import { fmtDuration } from '../../lib/format/fmtDuration.ts';
import { splitRefusalText } from '../../lib/keys/editorKeys.ts';
import { modeActions, scrubPauses } from '../../lib/modes/modeActions.ts';
import { nudgeTarget } from '../../lib/timeline/nudgeTarget.ts';
import { playheadPlacement } from '../../lib/timeline/playheadPlacement.ts';
import { pxToTime } from '../../lib/timeline/viewWindow.ts';
import { showToast } from '../../store/shell/toast.ts';
import { usePointerDrag } from '../controls/usePointerDrag.ts';
import { useSize } from '../controls/useSize.ts';
import { DockToolbar } from './DockToolbar.tsx';
import { OverviewStrip } from './OverviewStrip.tsx';
import { PieceRow } from './PieceRow.tsx';
import styles from './TimelineDock.module.css';
import { TimelineRuler } from './TimelineRuler.tsx';
import { useDockClip } from './useDockClip.ts';
import { useDockKeys } from './useDockKeys.ts';
import { useTimelineZoom } from './useTimelineZoom.ts';
import { useTransportFrame } from './useTransportFrame.ts';

const STEP_KEYS: Readonly<Record<string, -1 | 1>> = { ArrowLeft: -1, ArrowRight: 1 };

/** The timeline under the stage: what plays when, and where the playhead stands. */
export function TimelineDock({ mode }: { mode: 'edit' | 'bulk' }) {
  const { path, name, spans, durationSec, cacheKey, status, target, selectedPieceId } = useDockClip(mode);
  const live = status.ready && durationSec > 0;
  const [tracks, { width }] = useSize<HTMLDivElement>();
  const body = useRef<HTMLDivElement>(null);
  const zoom = useTimelineZoom({ lengthSec: durationSec, widthPx: width, body, cacheKey });
  const { window: shown, scale } = zoom;
  const { transport } = modeActions(mode);

  const line = useRef<HTMLDivElement>(null);
  const clock = useRef<HTMLElement>(null);
  const ruler = useRef<HTMLDivElement>(null);
  const view = useRef({ scale, window: shown, live });
  view.current = { scale, window: shown, live };

  /** Straight into the elements: this runs every frame. */
  const draw = useCallback((masterSec: number) => {
    const { left, visible } = playheadPlacement({ t: masterSec, ...view.current });
    if (line.current) {
      line.current.style.transform = `translateX(${left}px)`;
      line.current.style.visibility = visible ? 'visible' : 'hidden';
    }
    const isLive = view.current.live;
    if (clock.current) clock.current.textContent = isLive ? fmtDuration(masterSec) : '—';
    ruler.current?.setAttribute('aria-valuenow', String(isLive ? Math.round(masterSec) : 0));
  }, []);
  useTransportFrame(mode, draw);
  useLayoutEffect(() => {
    // A shorter cut must not leave the playhead behind its end.
    if (live && transport.currentTime() > durationSec) transport.seek(durationSec);
    draw(transport.currentTime());
  });

  const pauseForScrub = () => scrubPauses(mode) && transport.playing() && transport.pause();
  const step = (direction: -1 | 1, big: boolean) => {
    if (!live) return;
    pauseForScrub();
    transport.seek(nudgeTarget(transport.currentTime(), durationSec, direction, big));
  };
  useDockKeys(zoom, step);

  const startDrag = usePointerDrag();
  const scrub = (event: PointerEvent<HTMLElement>) => {
    if (!live || event.button !== 0 || event.ctrlKey || event.defaultPrevented) return;
    pauseForScrub();
    const { left } = body.current!.getBoundingClientRect();
    const seek = ({ clientX }: { clientX: number }) =>
      transport.seek(Math.min(durationSec, Math.max(0, pxToTime(clientX - left, view.current.scale))));
    startDrag(event, { onMove: seek });
    seek(event);
  };

  const split = () => {
    const keys = modeActions(mode).keys().pieceSplit;
    const refusal = keys && !keys.split() && keys.refusalReason();
    if (refusal) showToast(splitRefusalText(refusal));
  };

  return (
    <div className={styles.dock}>
      <DockToolbar
        mode={mode}
        live={live}
        totalSec={durationSec}
        zoom={zoom}
        onSplit={target && split}
        clock={clock}
      />
      <div ref={body} className={styles.body}>
        <TimelineRuler
          ref={ruler}
          window={shown}
          scale={scale}
          lengthSec={durationSec}
          disabled={!live}
          onScrub={scrub}
          onStep={(key, big) => {
            const direction = STEP_KEYS[key];
            if (direction) step(direction, big);
            return direction !== undefined;
          }}
        />
        <div ref={tracks} className={styles.tracks} onPointerDown={scrub}>
          {live && (
            <PieceRow
              path={path}
              name={name}
              spans={spans}
              scale={scale}
              widthPx={width}
              target={target}
              selectedId={selectedPieceId}
              splitHere={split}
            />
          )}
          {status.hint && <p>{status.hint}</p>}
        </div>
        <div ref={line} className={styles.playhead} aria-hidden="true" />
      </div>
      <OverviewStrip lengthSec={durationSec} window={shown} onWindow={zoom.setWindow} disabled={!live} />
    </div>
  );
}
