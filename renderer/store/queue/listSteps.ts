import { createCommandSteps } from '../../lib/undo/commandSteps.ts';

/** What Edit and Folder can take back besides the edits of a clip: a removed video, a word corrected at its source. */
export const listSteps = {
  edit: createCommandSteps('edit-list', () => 'edit'),
  bulk: createCommandSteps('bulk-list', () => 'bulk'),
} as const;
