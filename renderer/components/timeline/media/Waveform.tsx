/*
 * Paints a file's waveform in the canvas's text colour; useMediaCanvas clears the canvas before
 * the painter runs, so it stays empty until the cache has a wave.
 */
import { paintWaveform } from '../../../lib/timeline/media/paintMedia.ts';
import { timelineMedia } from '../../../lib/timeline/media/timelineMedia.ts';
import styles from './TrackMedia.module.css';
import { type MediaProps, useMediaCanvas } from './useMediaCanvas.ts';

/** A file's loudness, as bars on the floor of a track. */
export function Waveform(props: MediaProps) {
  const canvas = useMediaCanvas(props, ({ ink }) => {
    const wave = timelineMedia.waveform(props.path);
    return (target) => {
      target.context.fillStyle = ink;
      if (wave) paintWaveform(target, wave);
    };
  });
  return <canvas ref={canvas} className={`${styles.canvas} ${styles.waveform}`} data-waveform />;
}
