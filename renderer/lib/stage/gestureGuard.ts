/** Makes a gesture push at most one undo step, at its first real change. */
interface GestureGuard<Before = unknown> {
  /** Whatever the owner needs to drop the step again. */
  before: Before | null;
  began: boolean;
}

export const armGesture = <Before>(before: Before | null = null): GestureGuard<Before> => ({
  before,
  began: false,
});

export function stepOnce(guard: GestureGuard | null, push: () => void): void {
  if (!guard || guard.began) return;
  guard.began = true;
  push();
}

/** Lets the owner drop its step if the gesture ended where it began. */
export function endGesture<Before>(
  guard: GestureGuard<Before> | null,
  cancel: (before: Before | null) => void,
): void {
  if (guard?.began) cancel(guard.before);
}
