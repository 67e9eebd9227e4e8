import { NEW_PROJECT_LOOK, TEMPLATES } from '../../shared/looks/builtInLooks.ts';
import { useEditor } from '../store/editor/useEditor.ts';

/** Gives the fresh editor the look that new work starts with. */
export function applyNewProjectLook(): void {
  const look = TEMPLATES.find(({ name }) => name === NEW_PROJECT_LOOK);
  if (look) useEditor.getState().applyPresetConfig(look.config, { lookOnly: true });
}
