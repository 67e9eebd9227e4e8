import type { KeyInput, MouseButton, Page, Point } from 'puppeteer-core';
import { pressKeys } from '../window/editorWindow.ts';
import type { Dice } from './dice.ts';

const KEYS = [
  ...['Space', 'Space', 'Enter', 'Escape', 'Delete', 'Delete', 'Backspace', 'Tab', 'Tab', 'Shift+Tab'],
  ...['ArrowLeft', 'ArrowRight', 'ArrowRight', 'ArrowUp', 'ArrowDown', 'Shift+ArrowLeft', 'Shift+ArrowRight'],
  ...['Alt+ArrowRight', 'Alt+ArrowLeft', 'Home', 'End', 'PageUp', 'PageDown', 'F2', 'F10', 'Shift+F10'],
  ...['Control+z', 'Control+z', 'Control+z', 'Control+Shift+z', 'Control+Shift+z', 'Control+a', 'Control+s'],
  ...['s', 's', 'a', 'i', 'o', 'l', '1', '2', '3', '9', '0', '=', '-', '?'],
];

const TEXTS = [
  ...['', ' ', 'a', 'the', 'Hello there', '0', '-1', '2.5', '1e9', '99:99', '#ff8800', '12ab9f'],
  ...[
    '<b>&"\'\\',
    '../../x',
    '%s $& {{1}}',
    '(.*[',
    'Ünï 日本語 مرحبا 🎬',
    'long '.repeat(60),
    'W'.repeat(120),
  ],
];

const MODIFIERS: KeyInput[] = ['Shift', 'Control', 'Alt'];

/**
 * A careless person's gestures. Each gesture answers what it did, for the list of last actions. Input that is sent
 * together arrives in order, and doesn't wait for a frame after each event.
 */
export function createGestures(page: Page, dice: Dice) {
  const { mouse, keyboard } = page;

  async function sometimesHolding(gesture: () => Promise<string>): Promise<string> {
    if (!dice.chance(0.12)) return gesture();
    const key = dice.oneOf(MODIFIERS);
    await keyboard.down(key);
    const done = await gesture();
    await keyboard.up(key);
    return `${done} with ${key}`;
  }

  async function key(): Promise<string> {
    const chord = dice.oneOf(KEYS);
    await pressKeys(page, chord);
    return chord;
  }

  const place = ({ x, y }: Point) => `at ${Math.round(x)},${Math.round(y)}`;
  const clicking =
    ({ button, count = 1 }: { button?: MouseButton; count?: number } = {}) =>
    async ({ x, y }: Point) => {
      for (let clickCount = 1; clickCount <= count; clickCount++) {
        await Promise.all([mouse.move(x, y), mouse.down({ button, clickCount })]);
        // Not together with the press: when its answer comes last, the driver thinks that the button is still down.
        await mouse.up({ button, clickCount });
      }
      return place({ x, y });
    };

  return {
    key,
    click: (point: Point) => sometimesHolding(() => clicking()(point)),
    'double click': clicking({ count: 2 }),
    'right click': clicking({ button: 'right' }),

    drag: ({ x, y }: Point) =>
      sometimesHolding(async () => {
        const reach = dice.oneOf([8, 60, 60, 250, 1500]);
        const [dx, dy] = [dice.between(-reach, reach), Math.round(dice.between(-reach, reach) / 3)];
        // One by one: sent together, the driver may lose track of its button.
        await mouse.move(x, y);
        await mouse.down();
        await mouse.move(x + dx / 2, y + dy / 2);
        // An undo or a Delete in the middle of a drag takes away what is being dragged.
        const interruption = dice.chance(0.15) ? `, ${await key()} on the way` : '';
        await mouse.move(x + dx, y + dy);
        await mouse.up();
        return `${place({ x, y })} by ${dx},${dy}${interruption}`;
      }),

    wheel: (point: Point) =>
      sometimesHolding(async () => {
        const deltaY = dice.between(-600, 600);
        await Promise.all([mouse.move(point.x, point.y), mouse.wheel({ deltaY })]);
        return `${place(point)} by ${deltaY}`;
      }),

    async type(point: Point): Promise<string> {
      const [text, ending] = [dice.oneOf(TEXTS), dice.oneOf(['Enter', 'Enter', 'Tab', 'Escape', 'End'])];
      await clicking()(point);
      if (dice.chance(0.7)) await pressKeys(page, 'Control+a', 'Backspace');
      await keyboard.sendCharacter(text);
      await pressKeys(page, ending);
      return `${JSON.stringify(text.slice(0, 20))}, ${ending}`;
    },
  };
}
