import { Filmstrip, type FilmstripProps } from './Filmstrip.tsx';
import styles from './TrackMedia.module.css';
import { Waveform } from './Waveform.tsx';

/** The lowest layer of a track: a file's pictures, and its sound over them. */
export const TrackMedia = (props: FilmstripProps) => (
  <div className={styles.media} aria-hidden="true">
    <Filmstrip {...props} />
    <Waveform {...props} />
  </div>
);
