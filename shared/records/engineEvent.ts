/** What a run tells the page. `pct` is a fraction from 0 to 1. */
export type EngineEvent =
  | { type: 'stage'; runId: string; stage: string; pct: number; message: string; t?: number }
  | { type: 'words'; runId: string; words: unknown[] }
  | { type: 'partial'; runId: string; highlights: unknown[] }
  | { type: 'done'; runId: string; outputs: string[]; timing?: Record<string, unknown> }
  | { type: 'error'; runId: string; stage: string; message: string; t?: number };
