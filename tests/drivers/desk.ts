import type { ChildProcess } from 'node:child_process';
import { setTimeout } from 'node:timers/promises';
import type { DeskAnswer, DeskQuestion } from '../../desktop/system/testDesk.ts';
import type { MessageBoxOptions, OpenDialogOptions, SaveDialogOptions } from '../../desktop/types.ts';

interface Asked {
  open: OpenDialogOptions;
  save: SaveDialogOptions;
  message: MessageBoxOptions;
}
export type Dialog = { [K in keyof Asked]: { kind: K; options: Asked[K] } }[keyof Asked];

/**
 * Each answer resolves when its dialog has closed. The window takes no presses before: wait for that, or for what the
 * dialog brings.
 */
export interface TestDialogs {
  /** The next open dialog answers these paths; without any it is cancelled. */
  open(...paths: string[]): Promise<void>;
  /** The next save dialog answers this path; null cancels it. */
  save(path: string | null): Promise<void>;
  /** The next message box is left with this button. */
  press(button: string): Promise<void>;
  /** Called as each dialog appears, in time to give its answer. */
  onAppear(listener: (dialog: Dialog) => void): void;
  /** Every dialog that appeared, in order. One that no answer waited for was cancelled. */
  readonly seen: readonly Dialog[];
}

export interface TestOutside {
  /** Links and documents that were handed to other applications. */
  readonly opened: readonly string[];
  readonly revealed: readonly string[];
  readonly notes: readonly { title: string; body: string }[];
}

interface Prepared {
  answer: unknown;
  closed(): void;
}

/** As a person, who is never at once: a test whose next press comes too soon fails every time, not now and then. */
const ANSWER_MS = 200;

/** Takes the place of the system's dialogs, openers and notes for one host. */
export function sitAtDesk(host: ChildProcess): { dialogs: TestDialogs; outside: TestOutside } {
  const next: Record<Dialog['kind'], Prepared[]> = { open: [], save: [], message: [] };
  const answered = new Map<number, Prepared>();
  const seen: Dialog[] = [];
  const listeners: ((dialog: Dialog) => void)[] = [];
  const outside = {
    opened: [] as string[],
    revealed: [] as string[],
    notes: [] as { title: string; body: string }[],
  };

  const prepare = (kind: Dialog['kind'], answer: unknown) =>
    new Promise<void>((closed) => next[kind].push({ answer, closed }));
  const answerDialog = async (id: number, dialog: Dialog): Promise<unknown> => {
    seen.push(dialog);
    for (const listener of listeners) listener(dialog);
    const prepared = next[dialog.kind].shift();
    if (prepared) answered.set(id, prepared);
    await setTimeout(ANSWER_MS);
    if (dialog.kind !== 'message') return prepared?.answer ?? (dialog.kind === 'open' ? [] : null);
    const { buttons, cancelId } = dialog.options;
    return prepared ? buttons.indexOf(prepared.answer as string) : cancelId;
  };
  const answer = ({ desk, id, details }: DeskQuestion): unknown => {
    if (desk === 'closed') return answered.get(id)?.closed();
    if (desk === 'outside') {
      outside.opened.push(details as string);
      return '';
    }
    if (desk === 'reveal') return void outside.revealed.push(details as string);
    if (desk === 'notify') {
      outside.notes.push(details as { title: string; body: string });
      return false;
    }
    return answerDialog(id, { kind: desk, options: details } as Dialog);
  };
  host.on('message', async (question: DeskQuestion) => {
    const value = await answer(question);
    if (question.desk === 'closed' || !host.connected) return;
    host.send({ desk: 'answer', id: question.id, value } satisfies DeskAnswer);
  });

  return {
    outside,
    dialogs: {
      open: (...paths) => prepare('open', paths),
      save: (path) => prepare('save', path),
      press: (button) => prepare('message', button),
      onAppear: (listener) => void listeners.push(listener),
      seen,
    },
  };
}
