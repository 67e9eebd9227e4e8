import { useSyncExternalStore } from 'react';
import type { Zoom } from '../../../../shared/records/zooms.ts';
import type { PlacedSpan } from '../../../lib/pieces/masterTime.ts';
import type { Transport } from '../../../lib/player/transport.ts';
import { addZoomRefusal } from '../../../lib/zooms/zoomList.ts';
import { zoomSourceAt } from '../../../lib/zooms/zoomSlices.ts';
import { addZoom, type ZoomTarget } from '../../../lib/zooms/zoomTarget.ts';
import { IconPlus } from '../../controls/Icons.tsx';
import styles from './Lane.module.css';

const ADD_ZOOM = 'Add zoom at the playhead';

export interface ZoomLaneProps {
  target: ZoomTarget;
  /** The stored list. */
  zooms: readonly Zoom[];
  transport: Transport;
  /** What plays, where the dock shows a finished cut; absent where it shows the source. */
  spans?: readonly PlacedSpan[] | undefined;
}

export function AddZoomButton({ target, zooms, transport, spans }: ZoomLaneProps) {
  const sourceSec = () => zoomSourceAt(spans, transport.currentTime());
  // Only a change of the refusal draws it again, not every move of the playhead.
  const refusal = useSyncExternalStore(transport.onTick, () =>
    addZoomRefusal(zooms, sourceSec(), target.bounds()),
  );
  return (
    <button
      type="button"
      className={styles.add}
      aria-label={ADD_ZOOM}
      aria-disabled={!!refusal || undefined}
      title={refusal ?? ADD_ZOOM}
      onPointerDown={(event) => event.stopPropagation()}
      onClick={() => void addZoom(target, sourceSec())}
    >
      <IconPlus size={10} />
    </button>
  );
}
