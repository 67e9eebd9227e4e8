import type { Page, Point } from 'puppeteer-core';

export const MODES = ['Clips', 'Edit', 'Folder', 'Multi-cam'] as const;
export type Mode = (typeof MODES)[number];

export type Gesture = 'click' | 'double click' | 'right click' | 'drag' | 'drop' | 'type';

/** Controls that differ only in a number or in the words they show, such as a transcript's, count as one. */
export interface Control {
  name: string;
  gestures: Gesture[];
}

export interface Survey {
  screen: 'blank' | 'sign-in' | 'editor' | 'other';
  /** Null when the screen doesn't tell. */
  mode: Mode | null;
  /** What lies over the screen; the controls are then its own. */
  layer: 'dialog' | 'menu' | null;
  /** An export's card lies over the editor; the title bar and the keys still work. */
  isCovered: boolean;
  /** The mode waits for its first file. */
  isEmpty: boolean;
  /** The file on the stage is no video. */
  isUnreadable: boolean;
  /** A clip's words are on their way. */
  isListening: boolean;
  controls: Control[];
  /** Toasts, alerts and the titles of dialogs. */
  messages: string[];
  /** The surroundings of a value that no person should see, in a text or an attribute. */
  nonsense: string | undefined;
}

declare global {
  interface Window {
    /** The elements of the last survey, by their control's name. */
    surveyed?: Map<string, Element[]>;
  }
}

/** Everything that answers to the pointer. React's record of each element's handlers also tells what isn't a button. */
export const surveyPage = (page: Page): Promise<Survey> =>
  page.evaluate(() => {
    const HANDLERS = {
      onClick: ['click'],
      onChange: ['click'],
      onPointerDown: ['click', 'drag'],
      onDoubleClick: ['double click'],
      onContextMenu: ['right click'],
      onDrop: ['drop'],
    } as const;
    const FIELD = 'textarea, select, input:not([type=checkbox], [type=radio]), [contenteditable]';
    const root = document.getElementById('root')!;
    const last = (selector: string) => [...document.querySelectorAll(selector)].at(-1);
    const [menu, dialog] = [last('[role=menu]'), last('dialog[open]')];
    const propsKey = Object.keys(root.firstElementChild ?? {}).find((key) => key.startsWith('__reactProps'));

    const gesturesOf = (element: Element): Gesture[] => {
      if (element.matches(FIELD)) return ['type'];
      if (element.matches('[data-word]')) return ['click', 'double click', 'right click', 'drag'];
      const props = (element as unknown as Record<string, Record<string, unknown>>)[propsKey!] ?? {};
      const found = Object.entries(HANDLERS).flatMap(([name, gestures]) => (props[name] ? gestures : []));
      return found.length === 0 && element.matches('button, summary, a') ? ['click'] : found;
    };
    const nameOf = (element: Element): string => {
      if (element.matches('[data-word]')) return 'word';
      if (element.matches('[data-kind]')) return `main button: ${element.getAttribute('data-kind')}`;
      const label =
        element.ariaLabel ||
        (element.matches('button, summary') && element.textContent) ||
        element.getAttribute('title') ||
        element.getAttribute('placeholder') ||
        `${element.localName}.${element.classList[0]?.split('_')[1] ?? ''}`;
      return label.replace(/[“"].*|\d[\d:.]*/g, '').slice(0, 32);
    };

    const controls: Control[] = [];
    window.surveyed = new Map();
    for (const element of (menu ?? dialog ?? document.body).querySelectorAll(':not(:disabled, svg *)')) {
      const gestures = gesturesOf(element);
      if (gestures.length === 0 || !element.checkVisibility({ visibilityProperty: true })) continue;
      const name = nameOf(element);
      if (!window.surveyed.has(name)) controls.push({ name, gestures });
      window.surveyed.set(name, [...(window.surveyed.get(name) ?? []), element]);
    }

    const chosen = (group: string) => last(`[aria-label="${group}"] [aria-pressed=true]`)?.textContent;
    const step = chosen('Mode')?.replace(' Beta', '') as Mode | undefined;
    const variant = /Auto-edit/.test(document.querySelector('header')?.textContent ?? '') ? 'Edit' : 'Folder';
    const text = root.textContent;
    const isEditor = !text.includes('Back to editor');
    const html = document.body.innerHTML.replace(/"data:[^"]*"/g, '');
    const nonsense = /\bNaN|\bundefined\b|Infinity|\[object |remote method|\b(Type|Range)Error/.exec(html);
    return {
      screen: !root.firstElementChild ? 'blank' : !step ? 'sign-in' : isEditor ? 'editor' : 'other',
      mode: !step || !isEditor ? null : step === 'Edit' ? variant : step,
      layer: menu ? 'menu' : dialog ? 'dialog' : null,
      isCovered: !!last('[aria-label="Export progress"]'),
      isEmpty: !!last('button[title^="Drop"][class*=full]') && !text.includes('Add another camera'),
      isUnreadable: /be read as a video/.test(text),
      isListening: /Listening to this|Transcribing…/.test(text),
      controls,
      messages: [...document.querySelectorAll('[role=alert], [role=status], dialog h2')].map(
        ({ textContent }) => textContent.replace(/\d+/g, '#'),
      ),
      nonsense: nonsense ? html.slice(Math.max(0, nonsense.index - 80), nonsense.index + 60) : undefined,
    } as const;
  });

/**
 * A point of one of a control's elements, scrolled into view; null when it is gone or covered. The three rolls choose the
 * element, and the place across and down it.
 */
export const aimAt = (page: Page, name: string, rolls: number[]): Promise<Point | null> =>
  page.evaluate(
    (name, [which = 0, across = 0.5, down = 0.5]) => {
      const elements = window.surveyed?.get(name) ?? [];
      const element = elements[Math.floor(which * elements.length)];
      if (!element) return null;
      const pointOf = (across: number, down: number) => {
        const { left, top, width, height } = element.getBoundingClientRect();
        const [x, y] = [left + width * across, top + height * down];
        return element.contains(document.elementFromPoint(x, y)) ? { x, y } : null;
      };
      const visiblePoint = () => pointOf(across, down) ?? pointOf(0.5, 0.5);
      if (!visiblePoint())
        element.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'instant' });
      return visiblePoint();
    },
    name,
    rolls,
  );
