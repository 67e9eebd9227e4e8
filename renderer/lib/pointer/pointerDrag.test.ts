import { afterEach, expect, it, vi } from 'vitest';
import { type DragHandlers, type PointerPress, startPointerDrag } from './pointerDrag.ts';

afterEach(() => vi.unstubAllGlobals());

const EVENTS = {
  near: ['pointermove', { pointerId: 1, clientX: 102, clientY: 0 }],
  far: ['pointermove', { pointerId: 1, clientX: 110, clientY: 0 }],
  stranger: ['pointerup', { pointerId: 2, clientX: 500, clientY: 0 }],
  up: ['pointerup', { pointerId: 1, clientX: 102, clientY: 0 }],
  lost: ['pointercancel', { pointerId: 1, clientX: 0, clientY: 0 }],
  escape: ['keydown', { key: 'Escape' }],
} as const;

it.each<[string, boolean, (keyof typeof EVENTS)[], string]>([
  ['within the slop it is a click', true, ['near', 'up'], 'click finish'],
  ['once a drag, always a drag', true, ['far', 'stranger', 'near', 'up', 'far'], 'start 10 2 end:2 finish'],
  ['Escape cancels', true, ['far', 'escape', 'near', 'up'], 'start 10 cancel finish'],
  [
    'what cannot be cancelled ends where it stood',
    false,
    ['far', 'escape', 'lost'],
    'start 10 end:10 finish',
  ],
])('%s', (_name, cancellable, events, expected) => {
  vi.stubGlobal('window', new EventTarget());
  const calls: string[] = [];
  const handlers: DragHandlers = {
    slop: 4,
    onStart: () => calls.push('start'),
    onMove: ({ dx }) => calls.push(String(dx)),
    onEnd: ({ dx }) => calls.push(`end:${dx}`),
    onClick: () => calls.push('click'),
    onCancel: cancellable ? () => calls.push('cancel') : undefined,
    onFinish: () => calls.push('finish'),
  };
  const press = { pointerId: 1, clientX: 100, clientY: 0, currentTarget: null } as PointerPress;
  const interrupt = startPointerDrag(press, handlers);
  for (const name of events) window.dispatchEvent(Object.assign(new Event(EVENTS[name][0]), EVENTS[name][1]));
  interrupt();
  expect(calls.join(' ')).toBe(expected);
});
