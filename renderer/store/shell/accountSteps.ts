import { PROJECT_MODES } from '../../../shared/records/projectFile.ts';
import { createCommandSteps } from '../../lib/undo/commandSteps.ts';
import { registerUndoDomain } from '../../lib/undo/undoRouter.ts';
import { useEditor } from '../editor/useEditor.ts';

/** Steps that belong to no mode: each mode's undo reaches them. */
export const accountSteps = createCommandSteps('account', () => useEditor.getState().mode);

export function installAccountUndo(): void {
  for (const mode of PROJECT_MODES) registerUndoDomain(mode, accountSteps.domain);
}
