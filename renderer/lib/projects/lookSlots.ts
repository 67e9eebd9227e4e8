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

/** The mode's look where the editor shows another one; null where the live look is the mode's own. */
export function keptLook(slots: LookSlots, mode: ProjectMode, active: ProjectMode): SlotLook | null {
  if (mode === active) return null;
  return slots.looks[mode] ?? (slots.looks[active] ? slots.shared : null);
}

/** The slots with another look for a mode that has a kept one. */
export const keepLook = (slots: LookSlots, mode: ProjectMode, own: SlotLook): LookSlots =>
  slots.looks[mode] ? { ...slots, looks: { ...slots.looks, [mode]: own } } : { ...slots, shared: own };

/** The look that a mode would show, bound or not. */
const slotLook = (slots: LookSlots, mode: ProjectMode, active: ProjectMode, live: SlotLook): SlotLook =>
  keptLook(slots, mode, active) ?? live;

export function swapLook(slots: LookSlots, from: ProjectMode, to: ProjectMode, live: SlotLook): SlotChange {
  const next = slotLook(slots, to, from, live);
  return {
    slots: keepLook(slots, from, live),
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
