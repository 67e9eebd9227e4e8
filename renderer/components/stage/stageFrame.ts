import { createContext, useContext } from 'react';
import type { Snap } from '../../lib/stage/overlayDrag.ts';

/** What a stage tells the layers inside it. */
interface StageFrame {
  /** The stage's width divided by the export frame's. */
  scale: number;
  /** Shows the centre lines that a dragged box snaps to. */
  setSnap(snap: Snap | null): void;
}

export const StageFrameContext = createContext<StageFrame | null>(null);

export const useStageFrame = (): StageFrame => useContext(StageFrameContext)!;
