import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import type { ModeKeys, SelectionKeys } from '../modes/modeActions.ts';
import type { DockNudge, DockZoom } from '../player/dockControls.ts';
import { type Transport, togglePlaying } from '../player/transport.ts';
import { isMac } from './isMac.ts';
import { type KeyPress, shortcutsFor } from './matchShortcut.ts';
import { handleMulticamKey } from './multicamKeys.ts';
import { handleStreetKey } from './streetKeys.ts';

/** What the keys can reach at this moment; built anew for every press. */
export interface EditorKeyDeps extends ModeKeys {
  mode: ProjectMode;
  openShortcuts(): void;
  announce(text: string): void;
  transportFor(mode: ProjectMode): Transport;
  undo(mode: ProjectMode): boolean;
  redo(mode: ProjectMode): boolean;
  /** Null without a dock. */
  zoom: DockZoom | null;
  nudge: DockNudge | null;
  /** An overlay selected on the stage; null in Multi-cam, which has none. */
  stage: SelectionKeys | null;
}

type EditorKeyPress = KeyPress & Pick<KeyboardEvent, 'repeat' | 'preventDefault'>;

export const splitRefusalText = (reason: string): string =>
  `Can't split here — ${reason.charAt(0).toLowerCase()}${reason.slice(1)}`;

function zoomDock(id: string, zoom: DockZoom | null): boolean {
  if (id === 'zoom-in') zoom?.zoomIn();
  else if (id === 'zoom-out') zoom?.zoomOut();
  else zoom?.reset();
  return zoom !== null;
}

/** Shows the reason of a refused split. If there is no reason and no split, the key is left unhandled. */
function splitOrSay(splits: boolean, reason: () => string | null, announce: (text: string) => void): boolean {
  if (splits) return true;
  const why = reason();
  if (why) announce(splitRefusalText(why));
  return why !== null;
}

function split({ clipsSplit, pieceSplit, announce }: EditorKeyDeps): boolean {
  if (pieceSplit) return splitOrSay(pieceSplit.split(), pieceSplit.refusalReason, announce);
  if (!clipsSplit?.selectedId) return false;
  const { selectedId, playhead } = clipsSplit;
  const refusal = () => clipsSplit.refusalReason(selectedId, playhead);
  return splitOrSay(clipsSplit.split(selectedId, playhead), refusal, announce);
}

function approve({ clipsSplit }: EditorKeyDeps): boolean {
  if (!clipsSplit?.selectedId) return false;
  clipsSplit.approve(clipsSplit.selectedId);
  return true;
}

/** The stage's selection goes first, then the piece's; the rest belongs to the mode. */
function clearSelection({ stage, piece }: EditorKeyDeps): boolean {
  const selection = [stage, piece].find((one) => one?.selected);
  selection?.clear();
  return selection !== undefined;
}

function act(id: string, press: EditorKeyPress, deps: EditorKeyDeps): boolean {
  const { mode } = deps;
  switch (id) {
    case 'shortcuts':
      deps.openShortcuts();
      return true;
    case 'play-pause':
      togglePlaying(deps.transportFor(mode));
      return true;
    case 'undo':
      return deps.undo(mode);
    case 'redo':
      return deps.redo(mode);
    case 'zoom-in':
    case 'zoom-out':
    case 'zoom-fit':
      return zoomDock(id, deps.zoom);
    case 'nudge-back':
    case 'nudge-fwd':
      deps.nudge?.(id === 'nudge-back' ? -1 : 1, press.shiftKey);
      return deps.nudge !== null;
    case 'approve':
      return approve(deps);
    case 'split':
      return split(deps);
  }
  if (id === 'clear-selection' && clearSelection(deps)) return true;
  if (deps.multicam) return handleMulticamKey(id, press, deps.multicam);
  if (deps.street) return handleStreetKey(id, deps.street, deps.announce);
  return false;
}

/** Runs the key's action in the mode. Returns whether the key was handled. */
export function handleEditorKey(press: EditorKeyPress, deps: EditorKeyDeps): boolean {
  if (!shortcutsFor(press, isMac, deps.mode).some((id) => act(id, press, deps))) return false;
  press.preventDefault();
  return true;
}
