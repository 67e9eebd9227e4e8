import { parseJson } from '../../../shared/general/parseJson.ts';
import { isNum, isRec } from '../../../shared/general/typeGuards.ts';
import {
  clampLeftW,
  clampRightW,
  clampTimelineH,
  DEFAULT,
  defaultLayout,
  defaultPanel,
  layoutOf,
  type PanelLayout,
  type ShellLayout,
} from './panelLayout.ts';

const KEY = 'lumvex.layout.v3';
const KEY_V2 = 'lumvex.layout.v2';
/** The single dock height that the old storage format used for all steps. */
const LEGACY_TIMELINE_DEFAULT = 160;
const LEGACY_KEYS: readonly string[] = [
  'lumvex.columns',
  'lumvex.transcript.open.clips',
  'lumvex.transcript.open.edit',
  'lumvex.transcript.open.multicam',
  KEY_V2,
];
const LEGACY_PREFIXES: readonly string[] = ['lumvex.panelHeight.'];

function parsePanel(stored: unknown, usual: PanelLayout): PanelLayout {
  if (!isRec(stored)) return usual;
  const { leftW, rightW, timelineH, leftCollapsed, rightCollapsed, leftTab } = stored;
  return {
    leftW: isNum(leftW) ? clampLeftW(leftW) : DEFAULT.leftW,
    rightW: isNum(rightW) ? clampRightW(rightW) : DEFAULT.rightW,
    // 0 was stored before there was a dock.
    timelineH: isNum(timelineH) && timelineH > 0 ? clampTimelineH(timelineH) : usual.timelineH,
    leftCollapsed: leftCollapsed === true,
    rightCollapsed: rightCollapsed === true,
    leftTab: leftTab === 'media' || leftTab === 'transcript' ? leftTab : null,
  };
}

/** Returns a valid layout for any stored value; each unreadable field gets its default. */
export function parseLayout(text: string | null): ShellLayout {
  const stored = parseJson(text ?? '');
  return isRec(stored) ? layoutOf((step) => parsePanel(stored[step], defaultPanel(step))) : defaultLayout();
}

/** Replaces the old shared dock height with the step's own default, unless three cameras already fitted. */
const migrateLayoutV2 = (layout: ShellLayout): ShellLayout =>
  layoutOf((step) => {
    const panel = layout[step];
    if (step === 'multicam' || panel.timelineH !== LEGACY_TIMELINE_DEFAULT) return panel;
    return { ...panel, timelineH: defaultPanel(step).timelineH };
  });

export function chooseStoredLayout(
  current: string | null,
  previous: string | null,
): { layout: ShellLayout; migrated: boolean } {
  if (current !== null || previous === null) return { layout: parseLayout(current), migrated: false };
  return { layout: migrateLayoutV2(parseLayout(previous)), migrated: true };
}

function dropLegacyKeys(remove: (key: string) => void, present: readonly string[]): void {
  const outdated = present.filter((key) => LEGACY_PREFIXES.some((prefix) => key.startsWith(prefix)));
  for (const key of [...LEGACY_KEYS, ...outdated]) remove(key);
}

export function saveLayout(layout: ShellLayout): void {
  try {
    localStorage.setItem(KEY, JSON.stringify(layout));
  } catch {
    // Storage is full or turned off: the sizes hold until the page loads again.
  }
}

export function loadLayout(): ShellLayout {
  try {
    const current = localStorage.getItem(KEY);
    const previous = current === null ? localStorage.getItem(KEY_V2) : null;
    const { layout, migrated } = chooseStoredLayout(current, previous);
    if (migrated) saveLayout(layout);
    dropLegacyKeys((key) => localStorage.removeItem(key), Object.keys(localStorage));
    return layout;
  } catch {
    return defaultLayout();
  }
}
