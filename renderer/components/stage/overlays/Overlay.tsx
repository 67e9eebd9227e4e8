import { type HTMLAttributes, type PointerEventHandler, type ReactNode, useRef } from 'react';
import { wrapperStyle } from '../../../../shared/looks/placement.ts';
import { type OverlayElement, positionOf } from '../../../lib/stage/overlayElements.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { FullSizeLayer } from '../FullSizeLayer.tsx';
import styles from './Overlay.module.css';
import { useOverlayInput } from './useOverlayInput.ts';
import { useShrinkToFrame } from './useShrinkToFrame.ts';

const NAME = { caption: 'Caption', title: 'Title', wm: 'Watermark' } as const;
const CORNERS = ['nw', 'ne', 'sw', 'se'] as const;

/** The frame around a selected box, with a dot at each corner to resize it by. */
export const ResizeHandles = ({ onPress }: { onPress: PointerEventHandler }) => (
  <div className={styles.handles}>
    {CORNERS.map((corner) => (
      <i key={corner} data-corner={corner} onPointerDown={onPress} />
    ))}
  </div>
);

interface OverlayProps {
  el: OverlayElement;
  /** The class, style and handlers of the box that the export draws too. */
  box: HTMLAttributes<HTMLDivElement>;
  /** A new key makes the box anew, which restarts its animation. */
  boxKey?: string | undefined;
  /** A placeholder, which is never exported. */
  ghost?: boolean;
  /** Only text shrinks to fit the frame. */
  isPicture?: boolean;
  children: ReactNode;
}

/** A caption, title or watermark in its place, where it is selected, moved, resized and removed. */
export function Overlay({ el, box, boxKey, ghost = false, isPicture = false, children }: OverlayProps) {
  const wrapper = useRef<HTMLDivElement>(null);
  const selected = useEditor((state) => state.stageSel === el);
  const position = useEditor((state) => positionOf(state, el));
  const look = useEditor((state) => (el === 'wm' ? null : state[el]));
  const { handlers, onCornerPress } = useOverlayInput(el, wrapper, selected);
  useShrinkToFrame(wrapper, look?.tiltDeg ?? 0, !isPicture);
  return (
    <FullSizeLayer style={look?.blend === 'difference' ? { mixBlendMode: 'difference' } : undefined}>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset brings a layout of its own, which the export lacks. */}
      <div
        ref={wrapper}
        className={`overlay ${styles.overlay}`}
        style={wrapperStyle(position)}
        role="group"
        aria-label={NAME[el]}
        aria-keyshortcuts="Enter Delete"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: focusing selects it, and Delete then removes it.
        tabIndex={0}
        data-overlay={el}
        data-selected={selected || undefined}
        data-ghost={ghost || undefined}
        {...handlers}
      >
        <div key={boxKey} {...box}>
          {children}
        </div>
        {selected && <ResizeHandles onPress={onCornerPress} />}
      </div>
    </FullSizeLayer>
  );
}
