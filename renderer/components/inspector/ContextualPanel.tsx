import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { useShallow } from 'zustand/shallow';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { hiddenOverlays, restoreName } from '../../lib/stage/overlayElements.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { restoreOverlay } from '../../store/stage/overlayEdits.ts';
import { Chip, Chips } from '../controls/Chips.tsx';
import { IconPlus } from '../controls/Icons.tsx';
import styles from './Inspector.module.css';
import { OverlayInspector } from './OverlayInspector.tsx';

/** In a street interview the title is the question, which is written in the interview's setup. */
export interface StreetQuestion {
  text: string;
  onEdit(): void;
}

/** One chip for each removed overlay that can come back. */
function RestoreRow({ mode, question }: { mode: ProjectMode; question: string | undefined }) {
  const hidden = useEditor(useShallow((state) => hiddenOverlays(mode, state, question)));
  if (hidden.length === 0) return null;
  return (
    <div className={styles.restoreRow}>
      <Chips>
        {hidden.map((el) => (
          <Chip
            key={el}
            title={`Restore the ${restoreName(el, mode).toLowerCase()}`}
            onClick={() => restoreOverlay(el, { select: true })}
          >
            <IconPlus size={12} />
            {restoreName(el, mode)}
          </Chip>
        ))}
      </Chips>
    </div>
  );
}

/** The right column: the mode's own panel, or the inspector of the overlay that is selected on the stage. */
export function ContextualPanel({
  base,
  question,
}: {
  base: ReactNode;
  question?: StreetQuestion | undefined;
}) {
  const mode = useEditor((state) => state.mode);
  const selected = useEditor((state) => state.stageSel);
  const basePanel = useRef<HTMLDivElement>(null);
  const baseOffset = useRef(0);

  // Each inspector starts at its top, and the mode's panel comes back where it was left.
  useLayoutEffect(() => {
    const column = basePanel.current!.parentElement!;
    column.scrollTop = selected ? 0 : baseOffset.current;
    if (selected) return;
    const remember = () => {
      baseOffset.current = column.scrollTop;
    };
    column.addEventListener('scroll', remember, { passive: true });
    return () => column.removeEventListener('scroll', remember);
  }, [selected]);

  return (
    <>
      {/* Hidden, not removed: what was typed into it survives. */}
      <div ref={basePanel} hidden={selected !== null}>
        {!selected && <RestoreRow mode={mode} question={question?.text} />}
        {base}
      </div>
      {selected && (
        <OverlayInspector key={selected} el={selected} mode={mode} onEditQuestion={question?.onEdit} />
      )}
    </>
  );
}
