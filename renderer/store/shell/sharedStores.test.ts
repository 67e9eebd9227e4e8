/*
 * Checks the small stores and module-level state that unrelated views share: the toast, the
 * confirm question, remembered flags, the export and schedule dialogs, automatic editing runs and
 * the stage selection. The tests drive the real stores through their exported functions and read
 * the state back, with no component rendered. That state lives as long as the module, so what one
 * test leaves behind is still there for the next.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { useEditor } from '../editor/useEditor.ts';
import { useExportDialog } from '../exports/useExportDialog.ts';
import { useSchedule } from '../exports/useSchedule.ts';
import { onStageSelect } from '../stage/onStageSelect.ts';
import { autoEditCovers, setRunning } from '../words/useAutoEditRuns.ts';
import { FOLD, foldOpen, HINT, hintSeen, markHintSeen, setFoldOpen } from './rememberedFlags.ts';
import { dismissToast, getToast, runToastAction, showToast } from './toast.ts';
import { chooseAction, confirmAction, useConfirm } from './useConfirm.ts';

describe('the toast', () => {
  beforeEach(() => vi.useFakeTimers());
  // The toast goes while the fake clock is still in place, because its pending timer belongs to
  // that clock.
  afterEach(() => {
    dismissToast();
    vi.useRealTimers();
  });

  // A warning outlasts an action: with both given the toast stays 8000 ms, not 6000. An explicit
  // `ms` overrides either.
  it.each([
    [{}, 2000],
    [{ action: { label: 'Undo', run() {} } }, 6000],
    [{ tone: 'warn' as const, action: { label: 'Undo', run() {} } }, 8000],
    [{ ms: 500 }, 500],
  ])('with %j stays %d ms', (options, ms) => {
    // Checks both sides of the limit: for a plain toast the text is still there at 1999 ms and
    // gone at 2000.
    showToast('Saved', options);
    vi.advanceTimersByTime(ms - 1);
    expect(getToast()?.text).toBe('Saved');
    vi.advanceTimersByTime(1);
    expect(getToast()).toBeNull();
  });

  // The second toast starts at 1000 ms and so ends at 3000. The check comes at 2500, after the
  // first one's end at 2000, so a timer left over from the first would show up here. Dismissing
  // with the first id does nothing, since that id is no longer current.
  it('gives a newer message its own full time, safe from the older one’s id', () => {
    const first = showToast('one');
    vi.advanceTimersByTime(1000);
    showToast('two');
    dismissToast(first);
    vi.advanceTimersByTime(1500);
    expect(getToast()?.text).toBe('two');
  });

  // The old toast is dismissed before its action runs; the other way round, the dismissal would
  // take away "Redid trim".
  it('leaves the message that its action shows', () => {
    showToast('Undid trim', { action: { label: 'Redo', run: () => showToast('Redid trim') } });
    runToastAction();
    expect(getToast()?.text).toBe('Redid trim');
  });
});

describe('a question', () => {
  const request = { title: 'Start over?', confirmLabel: 'Start over' };

  // Both requests reach the store before either promise is awaited, so the second settles the
  // first with false and `answer` reaches only the second.
  it('that is replaced is refused', async () => {
    const first = confirmAction(request);
    const second = chooseAction(request);
    useConfirm.getState().answer('alt');
    expect([await first, await second]).toEqual([false, 'alt']);
    expect(useConfirm.getState().req).toBeNull();
  });
});

it('remembers hints and folds apart, also without storage', () => {
  // Only the text "1" counts as set, so a stored "true" reads as not seen.
  const stored = new Map([['lumvex.hint.clips-framing', 'true']]);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem(key: string, value: string) {
      // This write fails, yet the fold still reads as open below, because the value set in memory
      // is looked up before storage.
      if (key.includes('overlay-more')) throw new Error('full');
      stored.set(key, value);
    },
  });
  expect(hintSeen(HINT.clipsFraming)).toBe(false);
  markHintSeen(HINT.streetFraming);
  // The hint and the fold named `streetFraming` have the same key text, and only the prefix keeps
  // them apart: marking the hint leaves that fold closed.
  setFoldOpen(FOLD.overlayMore, true);
  expect([hintSeen(HINT.streetFraming), foldOpen(FOLD.streetFraming), foldOpen(FOLD.overlayMore)]).toEqual([
    true,
    false,
    true,
  ]);
  expect(stored.get('lumvex.hint.street-framing')).toBe('1');
  vi.unstubAllGlobals();
});

it('keeps an offer only for the mode that the export dialog is open for', () => {
  const { open, publish, close } = useExportDialog.getState();
  const offer = {
    action: { kind: 'go' as const, label: 'Export', cost: 3, enabled: true },
    confirm() {},
  };
  const shown = () => [useExportDialog.getState().mode, useExportDialog.getState().offer];
  // Published while the dialog is closed, so it is dropped. The one for "bulk" is dropped too, as
  // the dialog is open for "edit" by then.
  publish('edit', offer);
  open('edit');
  publish('bulk', offer);
  expect(shown()).toEqual(['edit', null]);
  publish('edit', offer);
  // Opening again for the same mode keeps the offer; opening for another mode clears it.
  open('edit');
  expect(shown()).toEqual(['edit', offer]);
  open('bulk');
  expect(shown()).toEqual(['bulk', null]);
  publish('bulk', offer);
  close();
  expect(shown()).toEqual([null, null]);
});

it('forgets what was to be scheduled when the dialog closes', () => {
  const { openDialog, close } = useSchedule.getState();
  openDialog({ clipId: 'a', title: 'A' });
  // The second call replaces the whole context, so the title "A" does not carry over to clip b.
  openDialog({ clipId: 'b' });
  expect(useSchedule.getState().ctx).toEqual({ clipId: 'b' });
  close();
  expect(useSchedule.getState()).toMatchObject({ open: false, ctx: {} });
});

it('marks what automatic editing works on', () => {
  setRunning('a', true);
  setRunning('b', true);
  setRunning('c', false);
  setRunning('a', false);
  // One running clip in the list is enough: b still runs, a has stopped, and an empty list covers
  // nothing.
  expect([autoEditCovers([]), autoEditCovers(['a', 'c']), autoEditCovers(['a', 'b'])]).toEqual([
    false,
    false,
    true,
  ]);
});

it('tells of each overlay that is newly selected on the stage, and of nothing else', () => {
  const told: unknown[] = [];
  const stop = onStageSelect(() => told.push(useEditor.getState().stageSel));
  // The repeated "title" is no change and null is no selection, so four calls tell twice.
  for (const element of ['title', 'title', 'wm', null] as const) useEditor.getState().selectStage(element);
  stop();
  expect(told).toEqual(['title', 'wm']);
});
