/*
 * Draws the row under the mixer with the play button, the running time and the live switch.
 * Playing state and time come from the mixer clock, the recording state from the store, and the
 * buttons only send actions back to those two.
 */
import { fmtClock } from '../../../lib/format/fmtClock.ts';
import { fmtDuration } from '../../../lib/format/fmtDuration.ts';
import { withKey } from '../../../lib/keys/shortcutLabels.ts';
import { multicamTransport } from '../../../lib/multicam/mixer/multicamTransport.ts';
import { togglePlaying } from '../../../lib/player/transport.ts';
import { useMulticam } from '../../../store/multicam/useMulticam.ts';
import { Button } from '../../controls/Button.tsx';
import { IconPause, IconPlay } from '../../controls/Icons.tsx';
import { useAtMasterTime, useMulticamPlaying } from './clockHooks.ts';
import styles from './Mixer.module.css';

/** Play, the time, and live switching. */
export function MixerControls({ masterEnd }: { masterEnd: number }) {
  const playing = useMulticamPlaying();
  // The selector yields the finished text, so the row is drawn again when the text changes and not
  // on every frame.
  const time = useAtMasterTime(fmtClock);
  // Reduced to a boolean, so changes inside a running recording don't redraw the row.
  const isRecording = useMulticam((state) => state.recording !== null);
  // Names what a press will do, not the present state.
  const verb = playing ? 'Pause' : 'Play';
  return (
    <div className={styles.controls}>
      <Button
        look="icon"
        aria-label={verb}
        title={withKey(verb, 'play-pause')}
        onClick={() => togglePlaying(multicamTransport)}
      >
        {playing ? <IconPause /> : <IconPlay />}
      </Button>
      <span className={`${styles.time} num`}>
        <b>{time}</b> / {fmtDuration(masterEnd)}
      </span>
      <Button
        className={styles.liveSwitch}
        aria-pressed={isRecording}
        title={withKey('Live switch: click cameras as it plays', 'live-switch')}
        onClick={useMulticam.getState().toggleLiveMix}
      >
        Live switch
      </Button>
    </div>
  );
}
