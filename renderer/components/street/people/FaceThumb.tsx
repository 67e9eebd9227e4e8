/*
 * Draws a person's face from a shared store of thumbnails and falls back to a badge while there is
 * none. The component subscribes to that store, so the badge gives way once the picture arrives.
 */
import { useLayoutEffect, useRef, useSyncExternalStore } from 'react';
import { faceThumb, subscribeThumbs, thumbKey } from '../../../lib/street/people/faceThumbs.ts';
import { PersonBadge } from '../../people/PersonBadge.tsx';
import styles from './FaceThumb.module.css';

interface FaceThumbProps {
  sourceId?: string | null | undefined;
  track?: number | null | undefined;
  label: string;
  color: string;
  size?: number;
}

const useFaceThumb = (key: string | null): HTMLCanvasElement | null =>
  useSyncExternalStore(subscribeThumbs, () => (key === null ? null : faceThumb(key)));

/** A person's face once the stage has shown it, and their initial until then. */
export function FaceThumb({ sourceId, track, label, color, size = 28 }: FaceThumbProps) {
  // The typeof test lets track 0 through, which a truthiness check would drop.
  const image = useFaceThumb(sourceId && typeof track === 'number' ? thumbKey(sourceId, track) : null);
  const canvas = useRef<HTMLCanvasElement>(null);
  // The canvas has twice the layout size, so 28 gives 56 by 56 pixels and stays sharp on dense
  // screens.
  const pixels = size * 2;
  useLayoutEffect(() => {
    if (image) canvas.current?.getContext('2d')?.drawImage(image, 0, 0, pixels, pixels);
  }, [image, pixels]);
  if (!image) return <PersonBadge label={label} color={color} size={size} />;
  return (
    <span
      aria-hidden="true"
      className={styles.thumb}
      style={{ width: size, height: size, borderColor: color }}
    >
      <canvas ref={canvas} width={pixels} height={pixels} />
    </span>
  );
}
