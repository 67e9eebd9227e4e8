import { NOTHING_LEFT } from '../../shared/clips/nothingLeft.ts';
import { hasMediaExt } from '../../shared/media/extensions.ts';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import { fileName } from '../start/launchArguments.ts';

interface NotificationPlan {
  title: string;
  body: string;
  /** Shown in its folder when the notification is clicked. */
  reveal?: string;
}

/** What to tell on the desktop about the end of a run, or null; nothing while its window is looked at. */
export function notifyFor(event: EngineEvent, windowFocused: boolean): NotificationPlan | null {
  if (windowFocused) return null;
  if (event.type === 'error')
    return { title: event.stage === NOTHING_LEFT ? 'Search finished' : 'Job failed', body: event.message };
  if (event.type !== 'done') return null;
  const [first] = event.outputs;
  if (typeof first !== 'string' || !hasMediaExt(first)) return null;
  return {
    title: event.outputs.length === 1 ? 'Export ready' : `${event.outputs.length} clips ready`,
    body: fileName(first),
    reveal: first,
  };
}
