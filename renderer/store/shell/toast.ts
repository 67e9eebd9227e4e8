import { useSyncExternalStore } from 'react';
import { createChanges } from '../../../shared/general/changes.ts';

const PLAIN_MS = 2000;
const ACTION_MS = 6000;
const WARN_MS = 8000;

interface ToastAction {
  label: string;
  run: () => void;
}

interface ToastMessage {
  id: number;
  text: string;
  tone: 'plain' | 'warn';
  action?: ToastAction;
}

const changes = createChanges();
let current: ToastMessage | null = null;
let lastId = 0;
let timer: ReturnType<typeof setTimeout> | undefined;

interface ToastOptions {
  tone?: ToastMessage['tone'];
  action?: ToastAction;
  /** 0 or less: it stays until it is dismissed or replaced. */
  ms?: number;
}

const usualMs = (tone: ToastMessage['tone'], action?: ToastAction): number =>
  tone === 'warn' ? WARN_MS : action ? ACTION_MS : PLAIN_MS;

/** Shows a short message, replacing the current one. The returned id dismisses only this message. */
export function showToast(text: string, { tone = 'plain', action, ms }: ToastOptions = {}): number {
  clearTimeout(timer);
  const id = ++lastId;
  current = { id, text, tone, ...(action ? { action } : {}) };
  const duration = ms ?? usualMs(tone, action);
  if (duration > 0) timer = setTimeout(() => dismissToast(id), duration);
  changes.notify();
  return id;
}

export function dismissToast(id?: number): void {
  if (!current || (id !== undefined && id !== current.id)) return;
  clearTimeout(timer);
  current = null;
  changes.notify();
}

/** A message that stays until it is taken back. */
export interface StandingToast {
  /** Shows it, unless it still is on the screen: another message may have taken its place. */
  tell(text: string, action?: ToastAction): void;
  takeBack(): void;
}

export function createStandingToast(): StandingToast {
  let id: number | undefined;
  return {
    tell(text, action) {
      if (id === undefined || current?.id !== id)
        id = showToast(text, { tone: 'warn', ms: 0, ...(action && { action }) });
    },
    takeBack() {
      if (id !== undefined) dismissToast(id);
      id = undefined;
    },
  };
}

/** Hides the message first: its action may show one of its own. */
export function runToastAction(): void {
  const action = current?.action;
  if (!action) return;
  dismissToast();
  action.run();
}

export const getToast = (): ToastMessage | null => current;
const subscribeToast = changes.subscribe;
const toastStore = { subscribe: subscribeToast, getSnapshot: getToast };
export const useToast = (): ToastMessage | null =>
  useSyncExternalStore(toastStore.subscribe, toastStore.getSnapshot);
