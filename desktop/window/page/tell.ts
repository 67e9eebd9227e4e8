import type { Shortcut } from '../../menuKeys.ts';
import type { KeyInput } from '../../types.ts';

/** What the page's part of the shell tells the host, one JSON text each. */
export type PageNote =
  | { kind: 'started' }
  | { kind: 'focus'; focused: boolean }
  | { kind: 'press' }
  | { kind: 'visible'; visible: boolean }
  | { kind: 'key'; input: KeyInput }
  /** The window has a new size; `room` is what its screen has to offer. */
  | { kind: 'size'; room: { width: number; height: number } }
  | { kind: 'new-window'; url: string }
  | { kind: 'navigation-refused'; url: string }
  | { kind: 'drop'; id: number; count: number };

export type Tell = (note: PageNote) => void;

export interface PageSettings {
  /** The keys that are the host's and not the page's. */
  shortcuts: readonly Shortcut[];
  /** Address that takes a text in place of the binding. */
  sendUrl: string;
  title: string;
  /** Whether the browser's own tools for developers may open. */
  devTools: boolean;
}

/** Hidden functions of the page that the host calls. */
export interface PageHooks {
  setTitle(title: string): void;
  /** Files of the drop with that id, until their paths are known. */
  droppedFiles(id: number): File[];
  finishDrop(id: number, paths: string[]): void;
}
