import type { DesktopApp } from '../../desktop/types.ts';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import { getLogger } from '../logging/logger.ts';
import type { Asker } from '../requests/hostBridge.ts';
import { notifyFor } from './notifications.ts';

function maybeNotify({ system }: Pick<DesktopApp, 'system'>, { window }: Asker, event: EngineEvent): void {
  try {
    const plan = window.isDestroyed() ? null : notifyFor(event, window.isFocused());
    if (!plan || !system.canNotify()) return;
    const { title, body, reveal } = plan;
    system.notify({ title, body, onClick: reveal ? () => system.showItemInFolder(reveal) : undefined });
  } catch (error) {
    getLogger('main').debug(`notification failed: ${error}`);
  }
}

/** Sends a run's events to the window that started it, while it lives. */
export const progressSender =
  (app: Pick<DesktopApp, 'system'>, asker: Asker, notify = false) =>
  (event: EngineEvent): void => {
    asker.send('onProgress', event);
    if (notify) maybeNotify(app, asker, event);
  };
