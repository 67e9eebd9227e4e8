import { isPlainObj } from '../../../shared/looks/lookKeys.ts';
import {
  parseStreetInterviewOptions,
  type StreetInterviewOptions,
} from '../../../shared/looks/streetOptions.ts';

const KEY = 'lumvex.streetInterview';

/** The setup used last; the defaults when none can be read. */
export function loadStreetOptions(): StreetInterviewOptions {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(KEY) || 'null');
    return parseStreetInterviewOptions(isPlainObj(stored) ? stored.options : null);
  } catch {
    return parseStreetInterviewOptions(null);
  }
}

export function persist(options: StreetInterviewOptions): void {
  try {
    localStorage.setItem(KEY, JSON.stringify({ options }));
  } catch {
    // Storage is full or turned off: the setup holds until the page loads again.
  }
}

/** What is still being set up in the dialog may be cancelled. */
export function saveOutsideDialog({
  dialogOpen,
  options,
}: {
  dialogOpen: boolean;
  options: StreetInterviewOptions;
}): void {
  if (!dialogOpen) persist(options);
}
