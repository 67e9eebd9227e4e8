import { expect, it } from 'vitest';
import { installDoubleClickGuard } from './doubleClickGuard.ts';

interface FakeButton {
  textContent: string;
  countsEachPress?: boolean;
}

/** Presses what lies under the pointer at each of these times, as the browser tells it; answers what was pressed. */
function press(under: FakeButton[], timesMs: number[], onPress = () => {}): string[] {
  const listeners = new Map<string, (event: MouseEvent) => void>();
  installDoubleClickGuard({
    addEventListener: (type: string, listener: () => void) => listeners.set(type, listener),
  } as unknown as Window);
  const pressed: string[] = [];
  for (const [at, timeStamp] of timesMs.entries())
    for (const type of ['mousedown', 'click']) {
      const button = under[0]!;
      let isHeard = true;
      const event = {
        ...{ type, timeStamp, detail: at + 1 },
        target: {
          closest: (selector: string) => selector !== '[data-steps]' || !!button.countsEachPress || null,
        },
        stopImmediatePropagation: () => (isHeard = false),
        preventDefault() {},
      };
      listeners.get(type)!(event as unknown as MouseEvent);
      if (type === 'mousedown' || !isHeard) continue;
      pressed.push(button.textContent);
      onPress();
    }
  return pressed;
}

const rows = () => ['a', 'b', 'c', 'd'].map((textContent) => ({ textContent }));

it.each([
  ['a double-click', [0, 120], ['a']],
  ['two double-clicks', [0, 120, 400, 520], ['a', 'b']],
  ['slow presses', [0, 350, 700], ['a', 'b', 'c']],
  ['fast presses', [0, 200, 400, 600], ['a', 'b']],
])('%s on the button that removes a row, with the next row coming up under it', (_, timesMs, removed) => {
  const under = rows();
  expect(press(under, timesMs, () => void under.shift())).toEqual(removed);
});

it('a double-click presses a button once, and steps a number twice', () => {
  expect(press([{ textContent: 'Add clip here' }], [0, 120])).toHaveLength(1);
  expect(press([{ textContent: '+', countsEachPress: true }], [0, 120, 240])).toHaveLength(3);
});
