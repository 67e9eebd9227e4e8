import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { createUndoDomain } from './createUndoDomain.ts';
import { emptyHistory, type UndoHistory } from './history.ts';
import { noteChange, type Way } from './undoRouter.ts';

/** A change that knows how it is made and taken back, for what lies outside a store's snapshots. */
export interface Command {
  do(): void;
  undo(): void;
  /** Why it can neither be taken back nor made again now. */
  refusal?(): string | null;
  /** It was made, and no undo can reach it any more. */
  forget?(): void;
}

interface CommandSnap {
  command: Command;
  isDone: boolean;
}

/** Undo steps for commands; `mode` is the one whose undo reaches a step that is made now. */
export function createCommandSteps(id: string, mode: () => ProjectMode) {
  let history: UndoHistory<CommandSnap> = emptyHistory();

  function setHistory(next: UndoHistory<CommandSnap>): void {
    const left = new Set([...next.past, ...next.future].map(({ snap }) => snap.command));
    const lost = history.past.filter(({ snap }) => !left.has(snap.command));
    history = next;
    for (const { snap } of lost) snap.command.forget?.();
  }

  const domain = createUndoDomain<CommandSnap>({
    id,
    mode,
    history: () => history,
    setHistory,
    keepsSteps: true,
    capture: ({ command, isDone }) => ({ command, isDone: !isDone }),
    apply({ command, isDone }, next) {
      setHistory(next);
      if (isDone) command.do();
      else command.undo();
    },
  });

  return {
    domain: {
      ...domain,
      refusal(way: Way) {
        const step = way === 'undo' ? history.past.at(-1) : history.future[0];
        return step?.snap.command.refusal?.() ?? null;
      },
    },
    run: (label: string, command: Command): void =>
      domain.edit({ command, isDone: false }, label, () => command.do()),
    /** Whether an undo would take back a command. */
    hasSteps: (): boolean => history.past.length > 0,
    clear(): void {
      setHistory(emptyHistory());
      noteChange();
    },
  };
}
