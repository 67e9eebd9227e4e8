import type { ProjectLook } from '../../../shared/records/looks.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import type { OverlaySnap } from '../stage/overlayElements.ts';
import type { UndoHistory } from '../undo/history.ts';

/** A look with the picture that the stage shows of its watermark. */
export interface SlotLook {
  look: ProjectLook;
  wmPreviewUrl: string | null;
  /** The undo steps of its overlays; a look that was just opened has none. */
  overlayHistory?: UndoHistory<OverlaySnap>;
}

/**
 * The editor has one live look. A mode that is bound to a file keeps its own here while another mode is active, and
 * all modes without a file share one.
 */
export interface LookSlots {
  /** The bound modes. The active one's entry may be out of date: the live look counts. */
  looks: Readonly<Partial<Record<ProjectMode, SlotLook>>>;
  /** Out of date in the same way while an unbound mode is active. */
  shared: SlotLook | null;
}

/** The new slots, and the look that the editor must show now, if it is another. */
interface SlotChange {
  slots: LookSlots;
  apply: SlotLook | null;
}

export const emptyLookSlots = (): LookSlots => ({ looks: {}, shared: null });

/** The look that a mode would show, bound or not. */
export function slotLook(slots: LookSlots, mode: ProjectMode, active: ProjectMode, live: SlotLook): SlotLook {
  if (mode === active) return live;
  return slots.looks[mode] ?? (slots.looks[active] && slots.shared) ?? live;
}

export function swapLook(slots: LookSlots, from: ProjectMode, to: ProjectMode, live: SlotLook): SlotChange {
  const next = slotLook(slots, to, from, live);
  return {
    slots: slots.looks[from]
      ? { ...slots, looks: { ...slots.looks, [from]: live } }
      : { ...slots, shared: live },
    apply: next === live ? null : next,
  };
}

export const bindLook = (
  slots: LookSlots,
  mode: ProjectMode,
  active: ProjectMode,
  live: SlotLook,
  own: SlotLook,
): LookSlots => ({
  looks: { ...slots.looks, [mode]: own },
  // Until now the live look was also that of the other unbound modes.
  shared: mode === active && !slots.looks[mode] ? live : slots.shared,
});

export function unbindLook(slots: LookSlots, mode: ProjectMode): SlotChange {
  const { [mode]: own, ...looks } = slots.looks;
  return { slots: { ...slots, looks }, apply: own ? slots.shared : null };
}
