/*
 * Turns the reason codes of failed project opens and writes, and the states around them, into the
 * sentences that the user reads. Two tables, typed to hold a sentence for each code of their
 * reason type, stop compiling when a code is added without one. The functions set file names, mode
 * labels or ready-made phrases into fixed sentences. They keep no state and insert the caller's
 * words unchanged, so grammar and spacing depend on what is passed.
 */
import type {
  ProjectMode,
  ProjectOpenReason,
  ProjectWriteReason,
} from '../../../shared/records/projectFile.ts';
import { modeLabel } from '../modes/steps.ts';

const NEWER = 'Made by a newer Tessary — update to open it';
const NOT_PROJECT = "That isn't a Tessary project.";
const DAMAGED = "That project file is damaged or can't be read.";

/**
 * Reasons that leave the user with the same thing to do share a sentence: `malformed` and
 * `unreadable` both give `DAMAGED`.
 */
const OPEN_MESSAGES: Readonly<Record<ProjectOpenReason, string>> = {
  'newer-version': NEWER,
  'newer-section': NEWER,
  'not-a-project': NOT_PROJECT,
  'not-tessary': NOT_PROJECT,
  'too-large': 'That project file is too large to open.',
  malformed: DAMAGED,
  unreadable: DAMAGED,
  'not-found': "That project file can't be found. It may have been moved or deleted.",
};

export const projectOpenMessage = (reason: ProjectOpenReason): string => OPEN_MESSAGES[reason];

export const OPEN_FAILED = "Couldn't open the project.";
/** Another recording came in while the save dialog was open. */
export const savedBeforeOther = (name: string): string =>
  `“${name}” is saved. What is open now is other work, and not saved in it.`;
/** `what`: "this recording". */
export const closedBeforeOther = (name: string, what: string): string =>
  `“${name}” is saved and closed: ${what} isn’t in it.`;
/** Long enough to be read while the new work opens. */
export const CLOSED_MS = 6000;
export const NOT_READY = 'Still reading the video. Try again in a moment.';

const MOVED = 'It may have been moved.';

/** "silent": no answer has come yet. */
export type WriteTrouble = ProjectWriteReason | 'silent';

/**
 * Each value is a whole sentence, since `writeFailed` puts it after its own full stop: `io` with
 * the name “a” gives "Couldn't save “a”. Its disk reports an error."
 */
const WRITE_MESSAGES: Readonly<Record<WriteTrouble, string>> = {
  gone: MOVED,
  'unknown-handle': MOVED,
  'not-a-project': 'Another file has taken its place.',
  'disk-full': 'Its disk is full: free some space, or save it elsewhere.',
  'not-writable': "Its folder can't be written to.",
  io: 'Its disk reports an error.',
  invalid: 'It holds something that a project file has no room for.',
  'account-changed': 'Another account is signed in now.',
  silent: "Its disk doesn't answer.",
};

/** `name`: of the file; none while it is saved for the first time. */
export const writeFailed = (reason: WriteTrouble, name?: string): string =>
  `Couldn't save ${name === undefined ? 'the project' : `“${name}”`}. ${WRITE_MESSAGES[reason]}`;

export const keptBeside = (name: string, other: string): string =>
  `“${name}” was changed elsewhere while it was open here. That version is kept beside it as “${other}”.`;

export const notIncluded = (mode: ProjectMode): string =>
  `This project was made in ${modeLabel(mode)}, which this version doesn't include.`;

/** `subject`: "An Edit export". */
export const exportIsRunning = (subject: string, command: 'open' | 'new'): string =>
  `${subject} is running. Wait for it to finish or cancel it before ${command === 'open' ? 'opening a project' : 'starting a new project'}.`;

export const runIsGoing = (mode: ProjectMode): string =>
  `Finish or cancel the run in ${modeLabel(mode)} first.`;

/**
 * `chargedAgain` must bring its own leading space and full stop: " export." ends the note with
 * "when you export." An adapter's null has to be handled before the call.
 */
export const foreignNote = (chargedAgain: string): string =>
  `This project was saved with another account. Your edits are kept; transcription is charged again when you${chargedAgain}`;
