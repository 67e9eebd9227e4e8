import { timeToPx } from '../../../lib/timeline/viewWindow.ts';
import type { EdgeGesture } from '../../../store/multicam/trackGestures.ts';
import { useDock } from '../../timeline/dockContext.ts';
import { EdgeSlider, type EdgeSliderProps } from '../../timeline/EdgeSlider.tsx';
import { usePressGesture } from '../../timeline/usePressGesture.ts';

interface EdgeHandleProps extends Omit<EdgeSliderProps, 'range' | 'onNudge'> {
  startGesture(): EdgeGesture;
}

/** A cut or a trim edge, moved by dragging or by the arrow keys. */
export function EdgeHandle({ startGesture, sec, ...rest }: EdgeHandleProps) {
  const { scale, durationSec, timeAt } = useDock();
  const beginPress = usePressGesture();
  return (
    <EdgeSlider
      {...rest}
      sec={sec}
      range={[0, durationSec]}
      style={{ left: timeToPx(sec, scale) }}
      onPointerDown={(event) => {
        const gesture = startGesture();
        // The edge keeps its distance from the pointer, so that it doesn't jump at the first move.
        const grabSec = timeAt(event.clientX) - sec;
        beginPress(event, {
          slop: 0,
          onMove: ({ clientX }) => gesture.moveTo(timeAt(clientX) - grabSec),
          onCancel: gesture.revert,
          onFinish: gesture.end,
        });
      }}
      onNudge={(deltaSec) => {
        const gesture = startGesture();
        gesture.moveTo(sec + deltaSec);
        gesture.end();
      }}
    />
  );
}
