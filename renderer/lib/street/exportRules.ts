import type { JobDescription } from '../../../shared/job/jobDescription.ts';
import { roundMs } from '../../../shared/records/time.ts';
import { STREET_MAX_EXPORT_SEC } from '../../../shared/street/streetLimits.ts';
import type { ActionRequest } from '../runs/primaryAction.ts';
import type { StreetSource } from './cut/records.ts';

const MAX_MINUTES = STREET_MAX_EXPORT_SEC / 60;

const isTooLong = (cutSec: number): boolean => roundMs(cutSec) > STREET_MAX_EXPORT_SEC;

/** Why a cut of this length can't be exported. */
export function exportRefusal(cutSec: number): string | null {
  if (cutSec <= 0)
    return 'Nothing left in the cut — bring some words back before exporting. (LMX-STREET-7001)';
  return isTooLong(cutSec)
    ? `A Street video can be up to ${MAX_MINUTES} minutes — trim the cut to export it. (LMX-STREET-7002)`
    : null;
}

/** What is priced beforehand, and reserved at the start. */
export const pricedJob = (cutSec: number): JobDescription => ({
  mode: 'street',
  durationSec: Math.ceil(roundMs(cutSec)),
});

type Statuses = readonly StreetSource['status'][];

function streetActionCopy(statuses: Statuses, rendering: boolean): string {
  if (statuses.length === 0) return 'Drop your interviews';
  if (statuses.includes('transcribing')) return 'Listening…';
  if (rendering) return 'Making the video…';
  return statuses.includes('error') ? 'Try again' : 'Export video';
}

interface StreetBar extends Pick<ActionRequest, 'working' | 'blocked'> {
  label: string;
  /** Until then a press listens to the interviews that are left, which is free. */
  isHeard: boolean;
  /** Null while there is nothing to price. */
  job: JobDescription | null;
}

/** Where the action bar stands. */
export function streetBar(statuses: Statuses, cutSec: number, rendering: boolean): StreetBar {
  const label = streetActionCopy(statuses, rendering);
  const isHeard =
    statuses.length > 0 && statuses.every((status) => status === 'ready' || status === 'partial');
  const unfit =
    cutSec <= 0 ? 'Nothing in the cut' : isTooLong(cutSec) ? `Cut to ${MAX_MINUTES} min to export` : null;
  return {
    label,
    isHeard,
    working: rendering || statuses.includes('transcribing') ? label : null,
    blocked: statuses.length === 0 ? label : isHeard ? unfit : null,
    job: isHeard && !unfit ? pricedJob(cutSec) : null,
  };
}
