export type RunStatus = 'queued' | 'running' | 'done' | 'failed' | 'cancelled';

/** What the Folder queue calls the state of a clip. */
export const STATUS_LABEL: Readonly<Record<RunStatus, string>> = {
  queued: 'Waiting',
  running: 'Exporting',
  done: 'Done',
  failed: 'Failed',
  cancelled: 'Cancelled',
};
