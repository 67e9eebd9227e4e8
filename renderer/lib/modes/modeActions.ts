import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import type { Transport } from '../player/transport.ts';

/** Splits the selected clip where it plays; a refusal has a reason to show. */
interface PieceSplitKeys {
  split(): boolean;
  refusalReason(): string | null;
}

/** Something that Escape can deselect. */
export interface SelectionKeys {
  selected: boolean;
  clear(): void;
}

export interface ClipsKeys {
  /** Null also for a highlight that was deleted while selected. */
  selectedId: string | null;
  playhead: number;
  split(id: string, atSec: number): boolean;
  approve(id: string): void;
  refusalReason(id: string, atSec: number): string | null;
}

export interface MulticamKeys {
  cameraCount: number;
  take(camera: number): void;
  trim(edge: 'in' | 'out'): void;
  hasSelection: boolean;
  clearSelection(): void;
  toggleLive(): void;
}

/** An opaque value that a Street key switches to; only Street interprets it. */
export type StreetTarget = unknown;

export interface StreetKeys {
  lastUsed: StreetTarget | null;
  /** The person cards of the interview under the playhead. */
  people: readonly { label: string; target: StreetTarget }[];
  switchTo(target: StreetTarget): boolean;
  faceMissing(): boolean;
  endTurn(): boolean;
  jump(direction: -1 | 1): boolean;
  trimHere(edge: 'start' | 'end'): boolean;
  toggleFrameEdit(): boolean;
}

/** The actions available to a mode's keys now; the keys of absent actions are left unhandled. */
export interface ModeKeys {
  pieceSplit?: PieceSplitKeys | null;
  piece?: SelectionKeys | null;
  clipsSplit?: ClipsKeys | null;
  multicam?: MulticamKeys | null;
  street?: StreetKeys | null;
}

/** What a mode provides to the shared keys, timeline and buttons. */
export interface ModeActions {
  transport: Transport;
  /** Calls back when playing starts or stops. */
  subscribePlaying(callback: () => void): () => void;
  /** Read anew at every key press. */
  keys(): ModeKeys;
  /** What the user must do before there is anything to play; null when there is. */
  missing?(): string | null;
  /** One of the mode's own dialogs is open and blocks the editor's keys. */
  dialogOpen?(): boolean;
  /** The mode's stage has no caption, title or watermark for Escape to deselect. */
  withoutOverlays?: true;
}

const installed = new Map<ProjectMode, ModeActions>();

/** Called once for each mode when the page starts. */
export const installModeActions = (mode: ProjectMode, actions: ModeActions): void => {
  installed.set(mode, actions);
};

/** A mode without actions of its own is driven like Edit. */
export const modeActions = (mode: ProjectMode): ModeActions => installed.get(mode) ?? installed.get('edit')!;

export const transportFor = (mode: ProjectMode): Transport => modeActions(mode).transport;

/** Whether a scrub or a step on the timeline pauses the mode first; the others play on from there. */
export const scrubPauses = (mode: ProjectMode): boolean => mode === 'edit' || mode === 'bulk';
