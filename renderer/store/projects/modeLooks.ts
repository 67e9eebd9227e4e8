// Each mode's look. Only what draws the screen reads the look in `useEditor`, which is that of the open mode: work that
// waits, or that may go on while another mode is open, asks here for the look of its own.
import { lumvex } from '../../../bridge/client.ts';
import { patched } from '../../../shared/general/patched.ts';
import { sameValue } from '../../../shared/general/sameValue.ts';
import { PROJECT_LOOK_KEYS } from '../../../shared/looks/lookKeys.ts';
import type { ProjectLook } from '../../../shared/records/looks.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { withoutSample } from '../../lib/looks/withoutSample.ts';
import { keepLook, keptLook, type SlotLook, swapLook } from '../../lib/projects/lookSlots.ts';
import type { OverlaySnap } from '../../lib/stage/overlayElements.ts';
import { emptyHistory, type UndoHistory } from '../../lib/undo/history.ts';
import type { EditorFields, EditorState } from '../editor/editorState.ts';
import type { LookPatch, LookWithPreview } from '../editor/lookDoor.ts';
import { useEditor } from '../editor/useEditor.ts';
import { replaceOverlayHistory, useOverlays } from '../stage/useOverlays.ts';
import { bindingOf, useProject } from './useProject.ts';

export const activeMode = (): ProjectMode => useEditor.getState().mode;

export function liveLook(): SlotLook {
  const { getLook, wmPreviewUrl } = useEditor.getState();
  return { look: getLook(), wmPreviewUrl, overlayHistory: useOverlays.getState().history };
}

const keptOf = (mode: ProjectMode): SlotLook | null =>
  keptLook(useProject.getState().slots, mode, activeMode());

export const lookFor = (mode: ProjectMode): SlotLook => keptOf(mode) ?? liveLook();

/** A mode's look as it is exported, and the export settings that all modes share. */
export type ExportSettings = ProjectLook & Pick<EditorFields, 'resolution' | 'bitrate' | 'fps'>;

export function exportSettingsFor(mode: ProjectMode): ExportSettings {
  const { resolution, bitrate, fps } = useEditor.getState();
  const { look } = lookFor(mode);
  const [title, watermark] = [withoutSample(look.title), withoutSample(look.watermark)];
  return { ...look, title, watermark, resolution, bitrate, fps };
}

let saveKept: (mode: ProjectMode) => void = () => {};

/** What runs when the look of a mode changes that isn't open. Set at the start: the autosave builds on this file. */
export function setKeptLookSaver(save: (mode: ProjectMode) => void): void {
  saveKept = save;
}

/** Changes a mode's look, whichever mode is open by now. */
export function changeLook(mode: ProjectMode, change: (look: LookWithPreview) => LookPatch): void {
  const kept = keptOf(mode);
  if (!kept) {
    useEditor.setState((state) => patched<EditorState>(state, change(state)), true);
    return;
  }
  const { wmPreviewUrl = kept.wmPreviewUrl, ...patch } = change({
    ...kept.look,
    wmPreviewUrl: kept.wmPreviewUrl,
  });
  const own = { ...kept, look: { ...kept.look, ...patch }, wmPreviewUrl };
  useProject.setState(({ slots }) => ({ slots: keepLook(slots, mode, own) }));
  saveKept(mode);
}

/** The undo steps of a mode's captions, title and watermark. */
export function overlayHistoryOf(mode: ProjectMode): UndoHistory<OverlaySnap> {
  const kept = keptOf(mode);
  return kept ? (kept.overlayHistory ?? emptyHistory()) : useOverlays.getState().history;
}

export function setOverlayHistoryOf(mode: ProjectMode, history: UndoHistory<OverlaySnap>): void {
  const kept = keptOf(mode);
  if (!kept) useOverlays.setState({ history });
  else
    useProject.setState(({ slots }) => ({
      slots: keepLook(slots, mode, { ...kept, overlayHistory: history }),
    }));
}

/**
 * Tells a mode that its look is another than it saw last. Silent while another mode is open, and when the modes merely
 * exchange their looks. Needs the project layer installed before it, which makes that exchange.
 */
export function onLookChange(
  mode: ProjectMode,
  listener: (look: ProjectLook, before: ProjectLook) => void,
): () => void {
  let seen = lookFor(mode).look;
  return useEditor.subscribe(() => {
    const [before, now] = [seen, useEditor.getState()];
    if (now.mode !== mode) return;
    seen = now;
    if (!PROJECT_LOOK_KEYS.every((key) => sameValue(now[key], before[key]))) listener(now, before);
  });
}

/** The fields of a mode's look, to be compared by identity; null for a mode that isn't active. */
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
