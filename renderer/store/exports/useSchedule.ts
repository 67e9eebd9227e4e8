import { create } from 'zustand';

/** What is to be posted; whoever opens the dialog gives what it knows. */
export interface ScheduleContext {
  clipId?: string;
  /** The clip's spoken words, from which a caption can be written. */
  transcript?: string;
  title?: string;
  /** Where the social platform can fetch the video. */
  videoUrl?: string;
}

interface ScheduleState {
  open: boolean;
  ctx: ScheduleContext;
  openDialog(context: ScheduleContext): void;
  close(): void;
}

/** The dialog that posts a clip to social accounts. */
export const useSchedule = create<ScheduleState>((set) => ({
  open: false,
  ctx: {},
  openDialog: (ctx) => set({ open: true, ctx }),
  close: () => set({ open: false, ctx: {} }),
}));
