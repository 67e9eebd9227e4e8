import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { FOLD, foldOpen, HINT, hintSeen, markHintSeen, setFoldOpen } from './rememberedFlags.ts';
import { dismissToast, getToast, runToastAction, showToast } from './toast.ts';
import { chooseAction, confirmAction, useConfirm } from './useConfirm.ts';

describe('the toast', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => {
    dismissToast();
    vi.useRealTimers();
  });

  it.each([
    [{}, 2000],
    [{ action: { label: 'Undo', run() {} } }, 6000],
    [{ tone: 'warn' as const, action: { label: 'Undo', run() {} } }, 8000],
    [{ ms: 500 }, 500],
  ])('with %j stays %d ms', (options, ms) => {
    showToast('Saved', options);
    vi.advanceTimersByTime(ms - 1);
    expect(getToast()?.text).toBe('Saved');
    vi.advanceTimersByTime(1);
    expect(getToast()).toBeNull();
  });

  it('gives a newer message its own full time, safe from the older one’s id', () => {
    const first = showToast('one');
    vi.advanceTimersByTime(1000);
    showToast('two');
    dismissToast(first);
    vi.advanceTimersByTime(1500);
    expect(getToast()?.text).toBe('two');
  });

  it('leaves the message that its action shows', () => {
    showToast('Undid trim', { action: { label: 'Redo', run: () => showToast('Redid trim') } });
    runToastAction();
    expect(getToast()?.text).toBe('Redid trim');
  });
});

describe('a question', () => {
  const request = { title: 'Start over?', confirmLabel: 'Start over' };

  it('that is replaced is refused', async () => {
    const first = confirmAction(request);
    const second = chooseAction(request);
    useConfirm.getState().answer('alt');
    expect([await first, await second]).toEqual([false, 'alt']);
    expect(useConfirm.getState().req).toBeNull();
  });
});

it('remembers hints and folds apart, also without storage', () => {
  const stored = new Map([['lumvex.hint.clips-framing', 'true']]);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem(key: string, value: string) {
      if (key.includes('overlay-more')) throw new Error('full');
      stored.set(key, value);
    },
  });
  expect(hintSeen(HINT.clipsFraming)).toBe(false);
  markHintSeen(HINT.streetFraming);
  setFoldOpen(FOLD.overlayMore, true);
  expect([hintSeen(HINT.streetFraming), foldOpen(FOLD.streetFraming), foldOpen(FOLD.overlayMore)]).toEqual([
    true,
    false,
    true,
  ]);
  expect(stored.get('lumvex.hint.street-framing')).toBe('1');
  vi.unstubAllGlobals();
});
