import { lumvex } from '../../../bridge/client.ts';
import { PROJECT_LOOK_KEYS } from '../../../shared/looks/lookKeys.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { type SlotLook, slotLook, swapLook } from '../../lib/projects/lookSlots.ts';
import { useEditor } from '../editor/useEditor.ts';
import { replaceOverlayHistory, useOverlays } from '../stage/useOverlays.ts';
import { bindingOf, useProject } from './useProject.ts';

export const activeMode = (): ProjectMode => useEditor.getState().mode;

export function liveLook(): SlotLook {
  const { getLook, wmPreviewUrl } = useEditor.getState();
  return { look: getLook(), wmPreviewUrl, overlayHistory: useOverlays.getState().history };
}

export const lookFor = (mode: ProjectMode): SlotLook =>
  slotLook(useProject.getState().slots, mode, activeMode(), liveLook());

/** The fields of a mode's look, to be compared by identity; null for a mode that isn't active, whose look can't change. */
export function lookSlices(mode: ProjectMode): readonly unknown[] | null {
  const editor = useEditor.getState();
  return mode === editor.mode ? PROJECT_LOOK_KEYS.map((key) => editor[key]) : null;
}

export function applyLook({ look, wmPreviewUrl, overlayHistory }: SlotLook): void {
  useEditor.getState().applyLookExact(look);
  useEditor.setState({ wmPreviewUrl });
  replaceOverlayHistory(overlayHistory);
}

/** The host names the window after the active mode's file. */
export const sendActive = (): void => lumvex().projectActive(bindingOf(activeMode())?.handle ?? null);

export function onModeChange(from: ProjectMode, to: ProjectMode): void {
  const { slots, apply } = swapLook(useProject.getState().slots, from, to, liveLook());
  useProject.setState({ slots });
  if (apply) applyLook(apply);
  sendActive();
}
