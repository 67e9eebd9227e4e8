/*
 * Draws the overlay of one camera's tile: a button that passes the camera's index to the store,
 * the name, and a badge for its state. The wording of the button follows the store, as the same
 * press means different things while recording, with a segment selected, or with neither.
 */
import type { CSSProperties } from 'react';
import { paletteColor } from '../../../lib/framing/speakerColors.ts';
import { useMulticam } from '../../../store/multicam/useMulticam.ts';
import { useResolvedWide } from '../../../store/multicam/useResolvedWide.ts';
import styles from './Mixer.module.css';

interface CameraTileProps {
  index: number;
  name: string;
  live: boolean;
  /** Its picture is the large one. */
  shown: boolean;
}

/** The button over a camera's tile. */
export function CameraTile({ index, name, live, shown }: CameraTileProps) {
  const isWide = useResolvedWide() === index;
  // Recording wins over a selection. While recording, index 1 with the name "b.mp4" reads "Cut to
  // camera 2, b.mp4", since people count cameras from 1.
  const verb = useMulticam(({ recording, selectedAt }) => {
    if (recording) return 'Cut';
    return selectedAt === null ? 'Switch the segment at the playhead' : 'Switch this segment';
  });
  const label = `${verb} to camera ${index + 1}, ${name}`;
  return (
    <div
      className={styles.tile}
      data-empty={shown || undefined}
      style={{ gridRow: index + 1, '--camera': paletteColor(index) } as CSSProperties}
    >
      <button
        type="button"
        title={label}
        aria-label={label}
        aria-pressed={live}
        onClick={() => useMulticam.getState().take(index)}
      />
      {live && <span className={styles.onAir}>LIVE</span>}
      {isWide && !live && <span className={styles.wide}>Wide</span>}
      <span className={styles.name}>
        <b className="num">{index + 1}</b>
        <span>{name}</span>
      </span>
    </div>
  );
}
