import type { Side } from '../../lib/shell/panelLayout.ts';
import { nextColumnWidth } from '../../lib/shell/resizeSteps.ts';
import { EdgeHandle } from './EdgeHandle.tsx';

interface ColumnResizeHandleProps {
  /** As stored; the window may leave room for less. */
  width: number;
  /** As shown. */
  effective: number;
  min: number;
  max: number;
  side: Side;
  /** While it is dragged. */
  onWidth: (width: number) => void;
  /** Null when nothing changed. */
  onCommit: (width: number | null) => void;
  label: string;
}

/** The inner edge of a column. */
export function ColumnResizeHandle({ width, side, onWidth, ...rest }: ColumnResizeHandleProps) {
  const { effective } = rest;
  const inward = side === 'left' ? 1 : -1;
  return (
    <EdgeHandle
      {...rest}
      edge={side}
      sizeAt={(travel) => effective + inward * travel}
      nextSize={(key, shiftKey) => nextColumnWidth({ stored: width, effective, side, key, shiftKey })}
      onSize={onWidth}
    />
  );
}
