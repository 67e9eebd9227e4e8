import type { EngineEvent } from '../../shared/records/engineEvent.ts';

export interface NotificationPlan {
  title: string;
  body: string;
  /** Shown in its folder when the notification is clicked. */
  reveal?: string;
}

const VIDEO = /\.(mp4|m4v|mov|webm|mkv|avi)$/i;

/** What to tell on the desktop about the end of a run, or null; nothing while its window is looked at. */
export function notifyFor(event: EngineEvent, windowFocused: boolean): NotificationPlan | null {
  if (windowFocused) return null;
  if (event.type === 'error') return { title: 'Job failed', body: event.message };
  if (event.type !== 'done') return null;
  const [first] = event.outputs;
  if (typeof first !== 'string' || !VIDEO.test(first)) return null;
  return {
    title: event.outputs.length === 1 ? 'Export ready' : `${event.outputs.length} clips ready`,
    body: first.split(/[/\\]/).pop() ?? first,
    reveal: first,
  };
}
