/** Whether the dock can be used, and if not, what it says instead. */
export interface DockStatus {
  kind: 'no-source' | 'loading' | 'analyzing' | 'ready';
  interactive: boolean;
  /** Stands in the middle of the empty tracks. */
  hint: string | null;
  /** Stands in the toolbar. */
  note: string | null;
}

/** What a mode tells the dock about its timeline. */
export interface DockSource {
  durationSec: number;
  /** Names the timeline: its view comes back with it. */
  cacheKey: string;
  status: DockStatus;
}

export const quiet = (kind: Exclude<DockStatus['kind'], 'ready'>, hint: string): DockStatus => ({
  kind,
  interactive: false,
  hint,
  note: null,
});

export const ready = (note: string | null = null): DockStatus => ({
  kind: 'ready',
  interactive: true,
  hint: null,
  note,
});
