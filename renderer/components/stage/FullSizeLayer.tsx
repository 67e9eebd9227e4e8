import type { CSSProperties, ReactNode } from 'react';
import '../../../shared/looks/looks.css';
import { RENDER_H, RENDER_W } from '../../../shared/looks/lookKeys.ts';
import styles from './FullSizeLayer.module.css';
import { useStageFrame } from './stageFrame.ts';

/**
 * A frame of the export's size, scaled down onto the stage. Text laid out at the stage's own size would round
 * differently and break its lines elsewhere than the export does.
 */
export function FullSizeLayer({ style, children }: { style?: CSSProperties; children: ReactNode }) {
  const { scale } = useStageFrame();
  const frame = { width: RENDER_W, height: RENDER_H, scale, '--screen-px': `${1 / scale}px` };
  return (
    <div className={`phone ${styles.layer}`} style={{ ...frame, ...style }}>
      {children}
    </div>
  );
}
