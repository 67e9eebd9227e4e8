// What an interview's card says of the work that is going on with it.
import type { FaceScan } from '../../../shared/records/people.ts';
import type { StreetSource } from './cut/records.ts';

/**
 * `failed` is either true or absent, so a plain note needs no flag and a test for truth is enough.
 */
export interface SourceNote {
  text: string;
  failed?: true;
}

const failure = (text: string): SourceNote => ({ text, failed: true });

/**
 * Keyed by the values of `phase`, which `hearingNote` looks up directly; a new phase needs an
 * entry here.
 */
const PHASE_NOTE = { audio: 'Preparing the audio…', listen: "Listening to what's said…" };

/**
 * Null means there is nothing to tell. A partial hearing gets a plain note, since only `error`
 * counts as failed.
 */
export function hearingNote({ status, phase }: Pick<StreetSource, 'status' | 'phase'>): SourceNote | null {
  switch (status) {
    case 'pending':
      return { text: 'Not listened to yet' };
    case 'transcribing':
      return { text: phase ? PHASE_NOTE[phase] : 'Listening…' };
    case 'partial':
      return { text: 'Only the first ten minutes were heard' };
    case 'error':
      return failure('Couldn’t hear this one — try it again');
    case 'ready':
      return null;
  }
}

/**
 * A finished scan without faces and a failed scan read the same, but only the failed one carries
 * the flag. A status other than the two tested falls through to the count, where a missing `found`
 * counts as zero tracks.
 */
export function scanNote(scan: { status: string; found: FaceScan | null } | undefined): SourceNote | null {
  if (!scan) return null;
  if (scan.status === 'scanning') return { text: 'Finding faces…' };
  if (scan.status === 'failed') return failure("Couldn't find faces");
  const count = scan.found?.tracks.length ?? 0;
  return { text: count === 0 ? "Couldn't find faces" : `${count} ${count === 1 ? 'face' : 'faces'} found` };
}

export const relistenNote = (failedBefore: boolean): SourceNote =>
  failedBefore
    ? failure("Couldn't listen again — try later")
    : { text: 'Who is in this one has changed since it was heard' };

/**
 * The head count matters only once the status is `ready`; an unknown or absent status gives null.
 * Zero people is a plain note, while `error` is a failure, though both keep the camera's framing.
 */
export function framingNote(status: string | undefined, people: number): SourceNote | null {
  if (status === 'loading') return { text: 'Finding faces…' };
  if (status === 'error') return failure("Couldn't find a face — this one keeps the camera's framing");
  if (status !== 'ready') return null;
  if (people <= 0) return { text: "No faces found — this one keeps the camera's framing" };
  return { text: people === 1 ? '1 person found' : `${people} people found` };
}

/**
 * `not-found` isn't flagged as failed, because the user can still put it right by dragging the
 * box. Other statuses give null.
 */
export function addedPersonNote(status: string | undefined, name: string): SourceNote | null {
  if (status === 'following') return { text: `Following ${name}…` };
  if (status === 'failed') return failure(`Couldn't follow ${name}`);
  return status === 'not-found' ? { text: "Couldn't find a face there — drag the box to fit" } : null;
}

/** A project is kept under its first interview's content hash, and holds only interviews that have one. */
export const unsavedNote = (isFirst: boolean): SourceNote =>
  failure(
    isFirst
      ? "Couldn't read this file — the project can't be saved"
      : "Couldn't read this file — it is left out of the saved project",
  );
