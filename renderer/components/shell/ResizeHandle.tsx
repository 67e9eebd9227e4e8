import { clampTimelineH } from '../../lib/shell/panelLayout.ts';
import { commitDockHeight, nextDockHeight } from '../../lib/shell/resizeSteps.ts';
import { EdgeHandle } from './EdgeHandle.tsx';

interface ResizeHandleProps {
  /** As stored; the window may leave room for less. */
  height: number;
  /** As shown. */
  effective: number;
  min: number;
  max: number;
  /** While it is dragged. */
  onHeight: (height: number) => void;
  /** Null when nothing changed. */
  onCommit: (height: number | null) => void;
  label: string;
}

/** The top edge of the dock. */
export function ResizeHandle({ height, onHeight, ...rest }: ResizeHandleProps) {
  const { effective } = rest;
  return (
    <EdgeHandle
      {...rest}
      edge="dock"
      sizeAt={(travel) => clampTimelineH(effective - travel)}
      kept={(next) => commitDockHeight({ stored: height, effective, next })}
      nextSize={(key, shiftKey) => nextDockHeight({ stored: height, effective, key, shiftKey })}
      onSize={onHeight}
    />
  );
}
