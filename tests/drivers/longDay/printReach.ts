/*
 * Sums up a finished walk on the console in four lines: actions by mode and by kind, dialogs, and
 * jobs by how they ended.
 */
import type { Dialog } from '../desk.ts';
import type { Action } from './createHands.ts';
import type { Job } from './watchLedger.ts';

/**
 * Counts equal names in alphabetical order: Edit, Clips, Edit becomes "Clips 1, Edit 2". An empty
 * list gives an empty text.
 */
const tally = (names: string[]): string =>
  [...new Set(names)]
    .sort()
    .map((name) => `${name} ${names.filter((one) => one === name).length}`)
    .join(', ');

/**
 * A file dialog goes by its first filter; one without filters counts as a folder's.
 */
const subjectOf = (dialog: Dialog): string =>
  dialog.kind === 'message' ? dialog.options.title : (dialog.options.filters?.[0]?.name ?? 'folder');

/** Tells how far a walk got: one that stayed at the surface proves little. */
export function printReach(
  actions: readonly Action[],
  dialogs: readonly Dialog[],
  jobs: readonly Job[],
): void {
  const controls = new Set(actions.map(({ control }) => control));
  const endings = jobs.map(({ mode, state, stage }) => `${mode} ${state}${stage ? ` (${stage})` : ''}`);
  console.log(`by mode: ${tally(actions.map(({ mode }) => mode))}`);
  console.log(`by kind: ${tally(actions.map(({ kind }) => kind))}; ${controls.size} different controls`);
  console.log(`dialogs: ${tally(dialogs.map((dialog) => `${dialog.kind} ${subjectOf(dialog)}`))}`);
  console.log(`jobs: ${tally(endings)}`);
}
