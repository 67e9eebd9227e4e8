import type { Ref } from 'react';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { fmtDuration } from '../../lib/format/fmtDuration.ts';
import { withKey } from '../../lib/keys/shortcutLabels.ts';
import { modeActions, transportFor } from '../../lib/modes/modeActions.ts';
import { useTransportPlaying } from '../../store/stage/useTransportPlaying.ts';
import { Button } from '../controls/Button.tsx';
import { IconPause, IconPlay, IconScissors } from '../controls/Icons.tsx';
import styles from './DockToolbar.module.css';
import type { TimelineZoom } from './useTimelineZoom.ts';
import { ZoomControls } from './ZoomControls.tsx';

export interface DockToolbarProps {
  mode: ProjectMode;
  live: boolean;
  totalSec: number;
  zoom: TimelineZoom;
  /** Null: there is nothing to split. */
  onSplit: (() => void) | null;
  /** The playhead's time, written by the dock. */
  clock: Ref<HTMLElement>;
}

export function DockToolbar({ mode, live, totalSec, zoom, onSplit, clock }: DockToolbarProps) {
  const playing = useTransportPlaying(mode);
  const { play, pause } = transportFor(mode);
  const word = playing ? 'Pause' : 'Play';
  const idle = live ? null : (modeActions(mode).missing?.() ?? null);
  return (
    <div className={styles.toolbar}>
      <Button
        look="icon"
        className={styles.play}
        aria-label={word}
        title={idle ?? withKey(word, 'play-pause')}
        disabled={!live}
        onClick={playing ? pause : play}
      >
        {playing ? <IconPause /> : <IconPlay />}
      </Button>
      <span className="num" data-idle={!live || undefined}>
        <b ref={clock}>—</b> / {live ? fmtDuration(totalSec) : '—'}
      </span>
      {live && onSplit && (
        <Button look="icon" aria-label="Split" title={withKey('Split', 'split')} onClick={onSplit}>
          <IconScissors size={14} />
        </Button>
      )}
      <i className={styles.gap} />
      <ZoomControls {...zoom} idle={idle} />
    </div>
  );
}
