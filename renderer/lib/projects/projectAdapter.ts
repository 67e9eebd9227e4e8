import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import type { MediaTable } from './mediaTable.ts';

export interface OpenedProject {
  /** Where each video was found on this machine, by media id. */
  paths: ReadonlyMap<string, string>;
  /** The file was saved by the signed-in account, so what it says was paid for is paid. */
  ownerMatches: boolean;
  handle: string;
}

/** How a mode's work gets into a project file and back. The project layer knows nothing else of a mode. */
export interface ProjectAdapter {
  /** The stores that `slices` reads. */
  stores: readonly { subscribe(listener: () => void): () => void }[];
  hasWork(): boolean;
  /** Everything that a draft is built from; compared by identity, so nothing in it may be made anew. */
  slices(): readonly unknown[];
  /** The rest of it, which arrives by itself: transcripts and framings. It puts off no save of a change. */
  arrivals?(): readonly unknown[];
  /** The mode's section; null while it can't be saved. */
  build(media: MediaTable): object | null;
  /** Takes a section that the host has checked. Throws when it can't. True when the mode now holds newer work. */
  apply(section: unknown, opened: OpenedProject): unknown;
  reset(): void;
  /** What closing the window would stop, as in "stops the search for clips". */
  running(): string | null;
  /** The mode keeps its work without a project, too, and has saved it. */
  isKept?(): boolean;
  /** Why the mode's work can't be replaced now, as a sentence. */
  refusal(command: 'open' | 'new'): string | null;
  /** What another account pays for again: " export."; null when nothing. */
  chargedAgain(): string | null;
  /** Why `build` answers null, where the mode knows better than "still reading". */
  notReady?(): string | null;
  /** The mode is empty only for a moment, and keeps its file. */
  isReopening?(): boolean;
  /** What the host adds to the file by itself. When it becomes another value, the file is written again. */
  addedByHost?(): unknown;
  onBind?(): void;
  onUnbind?(): void;
}

/** An open that a mode turns down before it has changed anything; the message is for the user. */
export class OpenRefused extends Error {
  override readonly name = 'OpenRefused';
}

const adapters = new Map<ProjectMode, ProjectAdapter>();

export const setProjectAdapter = (mode: ProjectMode, adapter: ProjectAdapter): void =>
  void adapters.set(mode, adapter);

/** Absent for a mode whose code has not been loaded. */
export const adapterOf = (mode: ProjectMode): ProjectAdapter | undefined => adapters.get(mode);

export const modeHasWork = (mode: ProjectMode): boolean => adapterOf(mode)?.hasWork() ?? false;
export const modeSlices = (mode: ProjectMode): readonly unknown[] => adapterOf(mode)?.slices() ?? [];

export const modeArrivals = (mode: ProjectMode): readonly unknown[] => adapterOf(mode)?.arrivals?.() ?? [];

export const sameSlices = (a: readonly unknown[], b: readonly unknown[]): boolean =>
  a.length === b.length && a.every((slice, index) => Object.is(slice, b[index]));
