/*
 * Builds the lines of the shortcuts sheet from the shortcut table. A mode's rows come from the
 * entries that list it, in table order, with the numbered camera and person entries taken out and
 * folded into a single row at the end. Labels are those of this platform, while the file rows are
 * written out here because the table has no entries for them.
 */
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { visibleSteps } from '../modes/steps.ts';
import { isMac } from './isMac.ts';
import { shortcutLabel } from './shortcutLabels.ts';
import { CAMERA_PREFIX, PERSON_PREFIX, SHORTCUTS } from './shortcuts.ts';

/** A line of the shortcuts sheet. */
export interface ShortcutRow {
  id: string;
  title: string;
  keys: string;
}

interface ShortcutSection {
  mode: ProjectMode;
  note?: string;
}

/** One for each mode that is offered; Edit's holds for Folder too. */
export const shortcutSections = (): readonly ShortcutSection[] =>
  visibleSteps().map(({ id }) => ({
    mode: id,
    ...(id === 'edit' && { note: 'Folder mode uses the same keys' }),
  }));

/** The digits of one kind as a single row. */
function foldedRow(prefix: string, count: number, one: string, many: string): ShortcutRow[] {
  // A mode without such keys gets no row, as the empty array vanishes in the spread.
  if (count < 1) return [];
  const several = count > 1;
  // The id is that of the first digit: four cameras give "camera-1" with "1–4".
  return [{ id: `${prefix}1`, title: several ? many : one, keys: several ? `1–${count}` : '1' }];
}

/**
 * A `cameraCount` of 0 lists all the camera keys; 4 gives "1–4", and 12 is held to the nine keys
 * there are.
 */
export function shortcutRows(mode: ProjectMode, cameraCount = 0): ShortcutRow[] {
  const listed = SHORTCUTS.filter(({ modes }) => modes.includes(mode));
  const isNumbered = (id: string) => id.startsWith(CAMERA_PREFIX) || id.startsWith(PERSON_PREFIX);
  const countOf = (prefix: string) => listed.filter(({ id }) => id.startsWith(prefix)).length;
  const mostCameras = countOf(CAMERA_PREFIX);
  const cameras = cameraCount > 0 ? Math.min(cameraCount, mostCameras) : mostCameras;
  return [
    ...listed
      .filter(({ id }) => !isNumbered(id))
      .map(({ id, title }) => ({ id, title, keys: shortcutLabel(id) })),
    ...foldedRow(CAMERA_PREFIX, cameras, 'Cut to camera 1', 'Cut to a camera'),
    ...foldedRow(PERSON_PREFIX, countOf(PERSON_PREFIX), 'Switch to person 1', 'Switch to a person'),
  ];
}

/** The host's menu serves these; the sheet only lists them. */
export const fileShortcutRows = (mac: boolean = isMac): ShortcutRow[] => [
  { id: 'file-new', title: 'Start a new project', keys: mac ? '⌘N' : 'Ctrl+N' },
  { id: 'file-open', title: 'Open a project', keys: mac ? '⌘O' : 'Ctrl+O' },
  { id: 'file-save', title: 'Save the project', keys: mac ? '⌘S' : 'Ctrl+S' },
  { id: 'file-save-as', title: 'Save it as a new file', keys: mac ? '⇧⌘S' : 'Ctrl+Shift+S' },
];
