import type { PageSettings } from './tell.ts';

/**
 * Shows the host each command key before the page sees it. The page must know at once whether the key is kept from it,
 * so the question is a synchronous request; plain typing never waits for one.
 */
export function askAboutKeys({ keyUrl }: PageSettings): void {
  const ask = (event: KeyboardEvent) => {
    const command = event.ctrlKey || event.metaKey || event.altKey || /^F\d+$/.test(event.key);
    const modifierAlone = ['Control', 'Meta', 'Alt', 'Shift', 'AltGraph'].includes(event.key);
    if (!event.isTrusted || !command || modifierAlone || event.getModifierState('AltGraph')) return;
    const request = new XMLHttpRequest();
    request.open('POST', keyUrl, false);
    request.withCredentials = true;
    try {
      request.send(
        JSON.stringify({
          type: event.type === 'keydown' ? 'keyDown' : 'keyUp',
          key: event.key,
          code: event.code,
          repeat: event.repeat,
          control: event.ctrlKey,
          meta: event.metaKey,
          alt: event.altKey,
          shift: event.shiftKey,
        }),
      );
    } catch {
      return;
    }
    if (request.responseText !== 'kept') return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener('keydown', ask, true);
  addEventListener('keyup', ask, true);
}
