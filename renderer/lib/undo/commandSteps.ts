import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { createUndoDomain } from './createUndoDomain.ts';
import { emptyHistory, type UndoHistory } from './history.ts';
import { noteChange, type Way } from './undoRouter.ts';

/** A change that knows how it is made and taken back, for what lies outside a store's snapshots. */
export interface Command {
  do(): void;
  undo(): void;
  /** Something else took it back, or made it again: the step would change nothing, and is passed over. */
  isMoot?(way: Way): boolean;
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

  const without = (steps: UndoHistory<CommandSnap>['past'], way: Way) =>
    steps.filter(({ snap }) => !snap.command.isMoot?.(way));

  /** The very same while nothing is moot: the marks of open steps are compared by identity. */
  function presentHistory(): UndoHistory<CommandSnap> {
    const [past, future] = [without(history.past, 'undo'), without(history.future, 'redo')];
    const isSame = past.length === history.past.length && future.length === history.future.length;
    return isSame ? history : { past, future };
  }

  const domain = createUndoDomain<CommandSnap>({
    id,
    mode,
    history: presentHistory,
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
        const step = way === 'undo' ? presentHistory().past.at(-1) : presentHistory().future[0];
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
