/*
 * Holds the selected pin of one layout segment and ties it to the keyboard and the stage. A
 * selected pin is stored together with the segment it was picked in, and while there is one, an
 * effect listens for the delete keys and for stage selections, both of which end it.
 */
import { useEffect, useState } from 'react';
import { shouldIgnoreKey } from '../../lib/keys/ignoredKeys.ts';
import { modalHoldsKeys } from '../../lib/keys/modalKeys.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { removeKeyframeAt } from '../../store/framing/editLayout.ts';
import { modalsOpen } from '../../store/shell/modalsOpen.ts';
import { onStageSelect } from '../../store/stage/onStageSelect.ts';

export interface Pin {
  regionIndex: number;
  keyframeIndex: number;
}

/** The selected pin of a segment, which Delete removes. A pin and a stage overlay are never selected together. */
export function usePinSelection(layoutKey: string, segmentIndex: number) {
  // A pin is only a pair of indices, which mean nothing in another layout or segment, so this key
  // is stored beside it.
  const segment = `${layoutKey} ${segmentIndex}`;
  const [held, setHeld] = useState<{ segment: string; pin: Pin } | null>(null);
  // Setting state while rendering makes React render again at once, before the effect could bind
  // Delete to an old pin in the new segment.
  if (held && held.segment !== segment) setHeld(null);
  const selected = held?.pin ?? null;

  useEffect(() => {
    if (!selected) return;
    const removeOnDelete = (event: KeyboardEvent) => {
      if (event.key !== 'Delete' && event.key !== 'Backspace') return;
      if (shouldIgnoreKey(event) || modalHoldsKeys(modalsOpen())) return;
      event.preventDefault();
      removeKeyframeAt(layoutKey, segmentIndex, selected.regionIndex, selected.keyframeIndex);
      // After the removal the same indices may point at another keyframe, which a second Delete
      // would then remove too.
      setHeld(null);
    };
    window.addEventListener('keydown', removeOnDelete);
    const unsubscribe = onStageSelect(() => setHeld(null));
    return () => {
      window.removeEventListener('keydown', removeOnDelete);
      unsubscribe();
    };
  }, [selected, layoutKey, segmentIndex]);

  const select = (pin: Pin | null): void => {
    // The stage is cleared first and the pin is set last, so the pin stays even if clearing the
    // stage calls the listener above.
    if (pin) useEditor.getState().selectStage(null);
    setHeld(pin && { segment, pin });
  };
  return [selected, select] as const;
}
