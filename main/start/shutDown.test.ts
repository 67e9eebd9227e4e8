/*
 * Drives the close and quit handlers under fake timers, so waits of 1500 and 2000 ms take no real
 * time. `openPage` plays the page: it records the ids it is asked with and answers only when a
 * test acknowledges one. `openWindow` and `quitWith` play the shell, passing the handler a
 * cancellable event and reading an uncancelled one as permission to go on. A test asks first, then
 * acknowledges or advances the clock, and then looks at what closed, quit or was left behind.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBeforeQuit, type QuitSettings } from './beforeQuit.ts';
import { createCloseFlush } from './closeFlush.ts';
import { createRendererFlush, type FlushListener } from './rendererFlush.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const cancellable = () => ({ preventDefault: vi.fn() });

function openPage({ there = true } = {}) {
  const asked: number[] = [];
  const listeners = new Set<FlushListener>();
  const flush = createRendererFlush({
    // `push` returns the new length, so a present page always answers true. An absent one records
    // nothing and answers false, which makes the flush return null.
    send: (id) => there && asked.push(id) > 0,
    onAck: (listener) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  });
  const acknowledge = async (id: number, staysOpen = false) => {
    // Loops over a copy, since a listener whose id matches removes itself from the set while it
    // runs.
    for (const listener of [...listeners]) listener(id, staysOpen);
    // Advancing by 0 ms lets the promise callbacks run, so a close that waits for the answer has
    // happened before the test looks.
    await vi.advanceTimersByTimeAsync(0);
  };
  return { flush, asked, acknowledge, listeners };
}

/** A window that asks the handler again on each close, as the shell does. */
function openWindow(onClose: ReturnType<typeof createCloseFlush>) {
  const window = {
    closed: 0,
    isDestroyed: () => window.closed > 0,
    close() {
      const event = cancellable();
      onClose(event, window);
      // A count and not a flag, so a window that closed twice would show up as 2.
      if (event.preventDefault.mock.calls.length === 0) window.closed++;
    },
  };
  return window;
}

describe('closing the window', () => {
  it('asks once, however often it is closed, and closes when the saves are written', async () => {
    const page = openPage();
    const window = openWindow(createCloseFlush({ flush: page.flush, isQuitting: () => false }));
    window.close();
    window.close();
    // Nothing was asked with id 99, so this answer must not settle the flush with id 1.
    await page.acknowledge(99);
    expect([page.asked, window.closed]).toEqual([[1], 0]);
    await page.acknowledge(1);
    expect([page.asked, window.closed]).toEqual([[1], 1]);
    // The answer must take down both the listener and the timeout; a timer left over would fire
    // later and log a warning about saves that were confirmed.
    expect(page.listeners.size).toBe(0);
    expect(vi.getTimerCount()).toBe(0);
  });

  it('waits 1500 ms for a silent page, and not at all without one', async () => {
    const silent = openWindow(createCloseFlush({ flush: openPage().flush, isQuitting: () => false }));
    silent.close();
    await vi.advanceTimersByTimeAsync(1499);
    expect(silent.closed).toBe(0);
    await vi.advanceTimersByTimeAsync(1);
    expect(silent.closed).toBe(1);

    // With nobody to ask, the close goes through within the same call, so no clock is advanced
    // here.
    const nobody = openPage({ there: false });
    const gone = openWindow(createCloseFlush({ flush: nobody.flush, isQuitting: () => false }));
    gone.close();
    expect([gone.closed, nobody.listeners.size, vi.getTimerCount()]).toEqual([1, 0, 0]);
  });

  it('stays open for as long as the page has a question, and can be closed again', async () => {
    const page = openPage();
    const window = openWindow(createCloseFlush({ flush: page.flush, isQuitting: () => false }));
    window.close();
    await page.acknowledge(1, true);
    // Far beyond the 1500 ms limit: the answer has cleared the timeout, so time alone can't close
    // the window any more.
    await vi.advanceTimersByTimeAsync(60_000);
    expect(window.closed).toBe(0);
    // The earlier flush is finished, so this close starts a new one with id 2.
    window.close();
    await page.acknowledge(2);
    expect([page.asked, window.closed]).toEqual([[1, 2], 1]);
  });

  it('closes at once while quitting or when asking fails', () => {
    const page = openPage();
    const quitting = openWindow(createCloseFlush({ flush: page.flush, isQuitting: () => true }));
    quitting.close();
    const flush = () => {
      throw new Error('no pipe');
    };
    const broken = openWindow(createCloseFlush({ flush, isQuitting: () => false }));
    broken.close();
    expect([quitting.closed, broken.closed, page.asked]).toEqual([1, 1, []]);
  });
});

describe('quitting', () => {
  // The slash in the job id shows that it is encoded: it has to arrive as `..%2Fx`, one segment of
  // the path.
  const held = { baseUrl: 'http://localhost:3000', sessionToken: 'secret', jobId: '../x' };

  function quitWith(change: Partial<QuitSettings>) {
    // Never settles, so by default the backend hangs and only a time limit can end the wait.
    const fetch = vi.fn((_url: string, _init: RequestInit) => new Promise<Response>(() => {}));
    const [quit, killChildren] = [vi.fn(), vi.fn()];
    const beforeQuit = createBeforeQuit({
      isAllowedApiUrl: () => true,
      fetch,
      quit,
      flush: () => null,
      heldReservations: () => [],
      killChildren,
      ...change,
    });
    const ask = () => {
      const event = cancellable();
      beforeQuit(event);
      return event.preventDefault.mock.calls.length === 0 ? 'goes on' : 'held';
    };
    return { ask, fetch, quit, killChildren };
  }

  it('goes on at once when there is nothing to wait for', () => {
    const { ask, killChildren, fetch } = quitWith({
      heldReservations: () => [held],
      // A reservation whose address is refused can't be handed back, so it gives the quit no
      // reason to wait.
      isAllowedApiUrl: () => false,
    });
    expect([ask(), ask()]).toEqual(['goes on', 'goes on']);
    expect(killChildren).toHaveBeenCalledOnce();
    expect(fetch).not.toHaveBeenCalled();
  });

  it('hands reservations back while the page saves, then quits once', async () => {
    const page = openPage();
    const fetch = vi.fn(async (_url: string, _init: RequestInit) => new Response(null));
    const { ask, quit, killChildren } = quitWith({
      flush: page.flush,
      fetch,
      // The reservation is gone once the children are killed, so the request below is sent only if
      // the handler reads the reservations first.
      heldReservations: () => (killChildren.mock.calls.length === 0 ? [held] : []),
    });
    expect([ask(), ask()]).toEqual(['held', 'held']);
    const [url, init] = fetch.mock.calls[0]!;
    expect(url).toBe('http://localhost:3000/api/jobs/..%2Fx/fail');
    expect(init).toMatchObject({
      method: 'POST',
      headers: { authorization: 'Bearer secret', origin: 'http://localhost:3000' },
      body: '{"stage":"cancelled"}',
    });
    // The backend has already answered here; the page's missing acknowledgement alone still holds
    // the quit.
    expect(quit).not.toHaveBeenCalled();
    await page.acknowledge(1);
    expect(quit).toHaveBeenCalledOnce();
    expect(killChildren).toHaveBeenCalledTimes(2);
    // The quit that the handler itself asks for comes through it again and must pass, or the app
    // could never end.
    expect([ask(), vi.getTimerCount()]).toEqual(['goes on', 0]);
  });

  it('goes on after 2000 ms when the backend hangs, and lets its request go', async () => {
    const { ask, quit, fetch } = quitWith({ heldReservations: () => [held] });
    expect(ask()).toBe('held');
    await vi.advanceTimersByTimeAsync(1999);
    expect(quit).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(quit).toHaveBeenCalledOnce();
    const [, init] = fetch.mock.calls[0]!;
    // The signal is aborted at the limit, so the hanging request doesn't outlive the wait.
    expect(init.signal!.aborted).toBe(true);
  });
});
