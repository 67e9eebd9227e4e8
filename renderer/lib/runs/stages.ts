/** One row of a progress checklist and the engine's stage keys that feed it (default: its own key). */
export interface StageDef {
  key: string;
  label: string;
  engineKeys?: readonly string[];
}

/** When a run first reported a stage, in wall-clock milliseconds; each key at most once. */
interface StageLogEntry {
  key: string;
  at: number;
}

export type StageLog = readonly StageLogEntry[];

/** The engine's key at the end of a run; no row answers to it. */
export const TERMINAL_STAGE_KEY = 'done';

export const CLIPS_STAGES: readonly StageDef[] = [
  { key: 'probe', label: 'Reading the recording', engineKeys: ['probe', 'audio'] },
  { key: 'transcribe', label: "Listening to what's said" },
  { key: 'highlights', label: 'Finding the best moments' },
  { key: 'refine', label: 'Polishing each clip' },
];

export const MULTICAM_ANALYZE_STAGES: readonly StageDef[] = [
  { key: 'ingest', label: 'Checking cameras' },
  { key: 'sync', label: 'Aligning by audio' },
  { key: 'transcribe', label: "Listening to what's said" },
  { key: 'activity', label: "Finding who's speaking" },
  { key: 'arbitrate', label: 'Cutting between angles' },
];

export const MULTICAM_RENDER_STAGES: readonly StageDef[] = [{ key: 'render', label: 'Making the episode' }];

export const EXPORT_STAGES: readonly StageDef[] = [
  { key: 'transcribe', label: 'Listening to the audio' },
  { key: 'speakers', label: 'Following the speaker' },
  { key: 'reframe', label: 'Framing to 9:16' },
  { key: 'title', label: 'Writing the title' },
  {
    key: 'make',
    label: 'Making the video',
    engineKeys: ['captions', 'analyze', 'overlay-render', 'composite', 'render'],
  },
];

export const rowFor = (stages: readonly StageDef[], engineKey: string): StageDef | undefined =>
  stages.find(({ key, engineKeys }) => (engineKeys ? engineKeys.includes(engineKey) : key === engineKey));

export const stageLabel = (stages: readonly StageDef[], engineKey: string): string | null =>
  rowFor(stages, engineKey)?.label ?? null;

export const appendStage = (log: StageLog, key: string, at: number): StageLog =>
  log.some((entry) => entry.key === key) ? log : [...log, { key, at }];
