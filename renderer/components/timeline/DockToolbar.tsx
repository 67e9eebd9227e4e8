/*
 * Lays out the dock's top bar: the play button, the clock, the mode's tools and the zoom buttons.
 * Whether it plays comes from the transport through a subscription. The two time elements are left
 * empty here and handed out as refs, so the dock can change the clock on every frame without
 * rendering the toolbar.
 */
import { type ReactNode, type Ref, useSyncExternalStore } from 'react';
import { withKey } from '../../lib/keys/shortcutLabels.ts';
import { type Playback, togglePlaying } from '../../lib/player/transport.ts';
import type { DockStatus } from '../../lib/timeline/dockStatus.ts';
import { Button } from '../controls/Button.tsx';
import { IconPause, IconPlay } from '../controls/Icons.tsx';
import styles from './DockToolbar.module.css';
import type { TimelineZoom } from './useTimelineZoom.ts';
import { ZoomControls } from './ZoomControls.tsx';

/** What the clock shows while there is nothing to play. */
export const DASH = '—';

interface DockToolbarProps {
  playback: Playback;
  live: boolean;
  status: DockStatus;
  zoom: TimelineZoom;
  /** The playhead's time and the timeline's length; the dock writes both. */
  clock: Ref<HTMLElement>;
  total: Ref<HTMLElement>;
  /** The mode's tools. */
  children: ReactNode;
}

export function DockToolbar({ playback, live, status, zoom, clock, total, children }: DockToolbarProps) {
  const { transport, subscribePlaying } = playback;
  // React calls both functions on their own, without `playback` or `transport` in front, so
  // neither may depend on `this`.
  const playing = useSyncExternalStore(subscribePlaying, transport.playing);
  const word = playing ? 'Pause' : 'Play';
  // While the dock isn't live, the button's tooltip gives the status hint, if there is one, in
  // place of the shortcut.
  return (
    <div className={styles.toolbar}>
      <Button
        look="icon"
        className={styles.play}
        aria-label={word}
        title={(!live && status.hint) || withKey(word, 'play-pause')}
        disabled={!live}
        onClick={() => togglePlaying(transport)}
      >
        {playing ? <IconPause /> : <IconPlay />}
      </Button>
      <span className="num" data-clock data-idle={!live || undefined}>
        <b ref={clock} /> / <span ref={total} />
      </span>
      {children}
      <i className={styles.gap} />
      {status.note && <span>{status.note}</span>}
      <ZoomControls {...zoom} />
    </div>
  );
}
