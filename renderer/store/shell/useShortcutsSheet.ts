/*
 * Holds whether the shortcuts sheet is open, for views and key handling alike; `toggle` flips the
 * value current at the call.
 */
import { create } from 'zustand';

interface ShortcutsSheetState {
  open: boolean;
  openSheet(): void;
  close(): void;
  toggle(): void;
}

export const useShortcutsSheet = create<ShortcutsSheetState>((set) => ({
  open: false,
  openSheet: () => set({ open: true }),
  close: () => set({ open: false }),
  toggle: () => set(({ open }) => ({ open: !open })),
}));
