import type { ChildProcess } from 'node:child_process';
import type { DeskAnswer, DeskQuestion } from '../../desktop/system/testDesk.ts';
import type { MessageBoxOptions, OpenDialogOptions, SaveDialogOptions } from '../../desktop/types.ts';

interface Asked {
  open: OpenDialogOptions;
  save: SaveDialogOptions;
  message: MessageBoxOptions;
}
export type Dialog = { [K in keyof Asked]: { kind: K; options: Asked[K] } }[keyof Asked];

export interface TestDialogs {
  /** The next open dialog answers these paths; without any it is cancelled. */
  open(...paths: string[]): void;
  /** The next save dialog answers this path; null cancels it. */
  save(path: string | null): void;
  /** The next message box is left with this button. */
  press(button: string): void;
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

/** Takes the place of the system's dialogs, openers and notes for one host. */
export function sitAtDesk(host: ChildProcess): { dialogs: TestDialogs; outside: TestOutside } {
  const next = { open: [] as string[][], save: [] as (string | null)[], message: [] as string[] };
  const seen: Dialog[] = [];
  const listeners: ((dialog: Dialog) => void)[] = [];
  const outside = {
    opened: [] as string[],
    revealed: [] as string[],
    notes: [] as { title: string; body: string }[],
  };

  const answer = ({ desk, details }: DeskQuestion): unknown => {
    if (desk === 'outside') {
      outside.opened.push(details as string);
      return '';
    }
    if (desk === 'reveal') return void outside.revealed.push(details as string);
    if (desk === 'notify') {
      outside.notes.push(details as { title: string; body: string });
      return false;
    }
    const dialog = { kind: desk, options: details } as Dialog;
    seen.push(dialog);
    for (const listener of listeners) listener(dialog);
    if (desk === 'open') return next.open.shift() ?? [];
    if (desk === 'save') return next.save.shift() ?? null;
    const { buttons, cancelId } = details as MessageBoxOptions;
    const button = next.message.shift();
    return button === undefined ? cancelId : buttons.indexOf(button);
  };
  host.on('message', (question: DeskQuestion) => {
    const reply: DeskAnswer = { desk: 'answer', id: question.id, value: answer(question) };
    if (host.connected) host.send(reply);
  });

  return {
    outside,
    dialogs: {
      open: (...paths) => void next.open.push(paths),
      save: (path) => void next.save.push(path),
      press: (button) => void next.message.push(button),
      onAppear: (listener) => void listeners.push(listener),
      seen,
    },
  };
}
