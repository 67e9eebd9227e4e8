/*
 * Holds the table of shortcuts from which matching, tooltips and the sheet draw. Small builders
 * make most of the entries, and an entry ties an action's id to a key binding, a label for each
 * platform and the modes it belongs to. Order matters: cameras and people share the digits 1 to 4,
 * and "i" and "o" serve two modes, so a lookup without a mode takes the earlier entry.
 */
import { PROJECT_MODES, type ProjectMode } from '../../../shared/records/projectFile.ts';

export interface ShortcutBinding {
  /** Any of these key values, whatever their letter case. */
  keys: readonly string[];
  /** "mod": Command on a Mac, Control elsewhere. */
  modifier: 'none' | 'mod';
  /**
   * False refuses a held Shift, true demands it, and "either" ignores it.
   */
  shift: boolean | 'either';
}

/**
 * Ids needn't be unique: "split" has one entry for Clips and one for Edit, with different titles.
 */
interface ShortcutEntry {
  /** The action. */
  id: string;
  title: string;
  /** Null: shown in the shortcuts sheet, but handled by the focused element. */
  binding: ShortcutBinding | null;
  macLabel: string;
  otherLabel: string;
  modes: readonly ProjectMode[];
}

const CLIPS: readonly ProjectMode[] = ['clips'];
/**
 * An entry that is given this list reaches both modes, so a key for Edit alone needs a list of its
 * own.
 */
const EDIT: readonly ProjectMode[] = ['edit', 'bulk'];
const STREET: readonly ProjectMode[] = ['street'];
const MULTICAM: readonly ProjectMode[] = ['multicam'];

/**
 * Beyond 9 the builder would ask for a key "10", which no single key press reports.
 */
const MOST_CAMERAS = 9;
const MOST_PEOPLE = 4;
/**
 * Ids are prefix plus digit, such as "camera-4". The sheet folds rows by these prefixes, and the
 * street handler cuts off the person prefix to get the number, so nothing but a number may follow
 * it.
 */
export const CAMERA_PREFIX = 'camera-';
export const PERSON_PREFIX = 'person-';

/** One key without a modifier, labelled by itself. `shift` "either" for what is itself typed with Shift. */
const plain = (
  id: string,
  title: string,
  key: string,
  modes: readonly ProjectMode[],
  { label = key.toUpperCase(), keys = [key], shift = false as ShortcutBinding['shift'] } = {},
): ShortcutEntry => ({
  id,
  title,
  binding: { keys, modifier: 'none', shift },
  macLabel: label,
  otherLabel: label,
  modes,
});

/**
 * Undo and redo both sit on Z with Command or Control, so `shift` alone tells them apart. The
 * labels are passed in whole, since their signs and order differ by platform.
 */
const withCommand = (
  id: string,
  title: string,
  shift: boolean,
  macLabel: string,
  otherLabel: string,
): ShortcutEntry => ({
  id,
  title,
  binding: { keys: ['z'], modifier: 'mod', shift },
  macLabel,
  otherLabel,
  modes: PROJECT_MODES,
});

/**
 * Digits count from 1: a count of 4 with "person-" gives "person-1" to "person-4", bound to the
 * keys 1 to 4.
 */
const numbered = (
  count: number,
  prefix: string,
  title: string,
  modes: readonly ProjectMode[],
): ShortcutEntry[] =>
  Array.from({ length: count }, (_, index) => String(index + 1)).map((digit) =>
    plain(prefix + digit, `${title} ${digit}`, digit, modes),
  );

const cameraEntries: readonly ShortcutEntry[] = numbered(
  MOST_CAMERAS,
  CAMERA_PREFIX,
  'Cut to camera',
  MULTICAM,
);
const streetPersonEntries: readonly ShortcutEntry[] = numbered(
  MOST_PEOPLE,
  PERSON_PREFIX,
  'Switch to person',
  STREET,
);

/**
 * Needed for characters that many keyboards type only with Shift, such as "+" or "?", and for the
 * arrows, where Shift lengthens the step.
 */
const SHIFTED = { shift: 'either' } as const;

/** Everything the page knows of its keys; the first row that matches holds. */
export const SHORTCUTS: readonly ShortcutEntry[] = [
  plain('play-pause', 'Play or pause', ' ', PROJECT_MODES, { label: 'Space' }),
  withCommand('undo', 'Undo the last change', false, '⌘Z', 'Ctrl+Z'),
  withCommand('redo', 'Redo the change you undid', true, '⇧⌘Z', 'Ctrl+Shift+Z'),
  plain('zoom-in', 'Zoom in on the timeline', '+', PROJECT_MODES, { ...SHIFTED, keys: ['+', '='] }),
  plain('zoom-out', 'Zoom out of the timeline', '-', PROJECT_MODES, {
    ...SHIFTED,
    keys: ['-', '_'],
    label: '\u2212',
  }),
  plain('zoom-fit', 'Fit the whole recording on screen', '0', PROJECT_MODES, SHIFTED),
  plain('nudge-back', 'Step back a second (hold Shift for five)', 'ArrowLeft', PROJECT_MODES, {
    ...SHIFTED,
    label: '←',
  }),
  plain('nudge-fwd', 'Step forward a second (hold Shift for five)', 'ArrowRight', PROJECT_MODES, {
    ...SHIFTED,
    label: '→',
  }),
  plain('split', 'Split the selected clip at the playhead', 's', CLIPS),
  plain('split', 'Split at the playhead', 's', EDIT),
  plain('approve', 'Approve or unapprove the selected clip', 'a', CLIPS),
  {
    id: 'delete',
    title: 'Delete what is selected',
    binding: null,
    macLabel: '⌫',
    otherLabel: '⌫',
    modes: PROJECT_MODES,
  },
  ...cameraEntries,
  ...streetPersonEntries,
  plain('trim-in', 'Set the start of the master here', 'i', MULTICAM),
  plain('trim-out', 'Set the end of the master here', 'o', MULTICAM),
  plain('live-switch', 'Live switch', 'l', MULTICAM),
  plain('clear-selection', 'Clear the selection', 'Escape', PROJECT_MODES, { label: 'Esc' }),
  plain('turn-start', 'Switch back to the last person', 'i', STREET),
  plain('turn-end', 'End the turn here', 'o', STREET),
  plain('turn-prev', 'Jump to the previous turn edge', '[', STREET),
  plain('turn-next', 'Jump to the next turn edge', ']', STREET),
  plain('piece-start', 'Start the piece here', '{', STREET, SHIFTED),
  plain('piece-end', 'End the piece here', '}', STREET, SHIFTED),
  plain('frame-edit', 'Edit the frame', 'f', STREET),
  plain('shortcuts', 'Show this list', '?', PROJECT_MODES, SHIFTED),
];
