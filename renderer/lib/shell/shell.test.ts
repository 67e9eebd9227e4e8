/*
 * Checks how the shell fits its columns and dock into the window, steps and stores their sizes,
 * and picks the left tab. Most cases are pure calls, numbers in and numbers out. The asked tab is
 * held between calls and the stored layout comes from a global `localStorage`, so those tests
 * clear what they set.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { resolveLeftTab } from './leftTab.ts';
import { askedLeftTab, askLeftTab, clearAskedLeftTab } from './panelAsks.ts';
import { defaultLayout, openRightPanel, setPanel } from './panelLayout.ts';
import { commitDockHeight, nextColumnWidth, nextDockHeight } from './resizeSteps.ts';
import { shellHeights, shellWidths } from './shellFit.ts';
import { chooseStoredLayout, loadLayout, parseLayout } from './storedLayout.ts';

const open = { leftW: 280, rightW: 300, leftShown: true, rightShown: true };

// At 1040 the centre's 560 leaves 480 for columns that want 580, so each gets 480/580 of its
// width: 232 and 248. At 900 only 340 is left, but both stop at their least widths.
it.each([
  ['both open at 1040', { ...open, windowW: 1040 }, [232, 248]],
  ['both open at 1140', { ...open, windowW: 1140 }, [280, 300]],
  ['both at their widest at 1040', { ...open, leftW: 420, rightW: 420, windowW: 1040 }, [240, 240]],
  ['both open at 900: the least widths win over the centre', { ...open, windowW: 900 }, [180, 240]],
  ['the right one folded at 700', { ...open, rightShown: false, windowW: 700 }, [180, 26]],
  ['both folded in a tiny window', { ...open, leftShown: false, rightShown: false, windowW: 90 }, [26, 26]],
  ['no left column', { ...open, leftW: null, windowW: 1040 }, [0, 300]],
  ['not yet measured', { ...open, windowW: 0 }, [280, 300]],
])('column widths: %s', (_name, input, [leftPx, rightPx]) => {
  expect(shellWidths(input)).toEqual({ leftPx, rightPx });
});

// A shell of 636 less 340 for the centre leaves 296. At 400 only 60 would be left, so the least
// height of 80 wins; a height of 0 sets no limit.
it.each([
  [400, 636, 296],
  [400, 400, 80],
  [174, 0, 174],
  [174, 900, 174],
])('a dock of %d in a shell %d high shows %d', (timelineH, windowH, timelinePx) => {
  expect(shellHeights({ timelineH, windowH })).toEqual({ timelinePx });
});

it('steps from what is shown, and growing never forgets what was stored', () => {
  const column = (side: 'left' | 'right', key: string, shiftKey = false) =>
    nextColumnWidth({ stored: 300, effective: 232, side, key, shiftKey });
  // Growing from 232 gives 240, which the stored 300 beats. Shrinking starts from the shown 232
  // and gives 224, or 200 with shift.
  expect([
    column('left', 'ArrowRight'),
    column('left', 'ArrowLeft'),
    column('left', 'ArrowLeft', true),
  ]).toEqual([300, 224, 200]);
  expect([column('right', 'ArrowLeft'), column('right', 'ArrowRight'), column('right', 'ArrowUp')]).toEqual([
    300,
    224,
    null,
  ]);
  const dock = { stored: 300, effective: 250 };
  expect(
    ['ArrowUp', 'ArrowDown', 'Home'].map((key) => nextDockHeight({ ...dock, key, shiftKey: false })),
  ).toEqual([300, 242, null]);
  // Ending at 270 or 250 is no shrink from the shown 250, so the stored 300 stays; 230 is one, and
  // 320 exceeds both.
  expect([270, 250, 230, 320].map((next) => commitDockHeight({ ...dock, next }))).toEqual([
    300, 300, 230, 320,
  ]);
});

// The rows run in order of precedence: no tabs, the chosen tab, the latched one, an existing
// transcript, and last media.
it.each([
  [{ hasTabs: false, chosen: 'media' }, 'transcript'],
  [{ chosen: 'transcript', latched: 'media' }, 'transcript'],
  [{ latched: 'media', hasTranscript: true }, 'media'],
  [{ hasTranscript: true }, 'transcript'],
  [{}, 'media'],
] as const)('the left tab for %j is %s', (choice, tab) => {
  expect(
    resolveLeftTab({ hasTabs: true, chosen: null, latched: null, hasTranscript: false, ...choice }),
  ).toBe(tab);
});

it('keeps the record when there is nothing to open', () => {
  const layout = setPanel(defaultLayout(), 'clips', {
    rightCollapsed: true,
    leftW: 9999,
    timelineH: Number.NaN,
  });
  expect(layout.clips).toMatchObject({ leftW: 420, timelineH: 80 });
  const opened = openRightPanel(layout, 'clips');
  expect(opened.clips.rightCollapsed).toBe(false);
  // Identity matters here: opening an open panel must return the same object, not an equal copy.
  expect(openRightPanel(opened, 'clips')).toBe(opened);
});

it('makes a new request of every question, and holds one', () => {
  askLeftTab('clips', 'media');
  const first = askedLeftTab();
  askLeftTab('clips', 'media');
  expect(askedLeftTab()).toEqual({ step: 'clips', tab: 'media', seq: (first?.seq ?? 0) + 1 });
  clearAskedLeftTab();
  expect(askedLeftTab()).toBeNull();
});

describe('the stored layout', () => {
  afterEach(() => vi.unstubAllGlobals());

  /** Keys are properties, as in the real one. */
  const storage = (entries: Record<string, string>): Record<string, string> => {
    const methods = {
      getItem(this: Record<string, string>, key: string) {
        return this[key] ?? null;
      },
      setItem(this: Record<string, string>, key: string, value: string) {
        this[key] = value;
      },
      removeItem(this: Record<string, string>, key: string) {
        delete this[key];
      },
    };
    // The methods sit on the prototype because `loadLayout` lists `Object.keys(localStorage)`,
    // which must yield only the entries.
    const store = Object.assign(Object.create(methods), entries);
    vi.stubGlobal('localStorage', store);
    return store;
  };

  it.each([null, '', 'no json', '[1]', '7', '{"edit":4}'])('%j gives the usual sizes', (text) => {
    expect(parseLayout(text)).toEqual(defaultLayout());
    expect(defaultLayout()).toMatchObject({
      edit: { leftW: 280, rightW: 300, timelineH: 174 },
      clips: { timelineH: 222 },
      street: { timelineH: 268 },
      multicam: { timelineH: 194 },
    });
  });

  it('repairs each field by itself', () => {
    const stored = {
      edit: { leftW: 1000, rightW: '300', timelineH: 0, leftTab: 'media', extra: 1 },
      clips: { leftW: 10, timelineH: 500, rightCollapsed: true, leftCollapsed: 'yes', leftTab: 'x' },
    };
    const { edit, clips } = parseLayout(JSON.stringify(stored));
    // The text '300' is no number and a dock of 0 counts as none, so both fall back to the
    // defaults, while 1000 is clamped to 420.
    expect(edit).toEqual({ ...defaultLayout().edit, leftW: 420, leftTab: 'media' });
    expect(clips).toEqual({ ...defaultLayout().clips, leftW: 180, timelineH: 400, rightCollapsed: true });
  });

  it('moves an earlier record over once and clears what is outdated', () => {
    const earlier = JSON.stringify({ edit: { timelineH: 160 }, multicam: { timelineH: 160 } });
    const entries = storage({
      'lumvex.layout.v2': earlier,
      'lumvex.panelHeight.a': '1',
      'lumvex.hint.x': '1',
    });
    const layout = loadLayout();
    // Edit's 160 equals the old shared default and becomes its own 174; multicam is exempt and
    // keeps 160.
    expect([layout.edit.timelineH, layout.multicam.timelineH]).toEqual([174, 160]);
    expect(Object.keys(entries).sort()).toEqual(['lumvex.hint.x', 'lumvex.layout.v3']);
    expect(loadLayout()).toEqual(layout);
    // A current text that is not null wins, so the earlier record is not even read.
    expect(chooseStoredLayout('', earlier)).toEqual({ layout: defaultLayout(), migrated: false });
  });

  it('does without storage', () => {
    vi.stubGlobal('localStorage', undefined);
    // Reading `getItem` of undefined throws inside the `try`, which ends in the defaults.
    expect(loadLayout()).toEqual(defaultLayout());
  });
});
