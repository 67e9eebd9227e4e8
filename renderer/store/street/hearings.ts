/*
 * Has interviews heard and writes their words, speakers and status into the store. `transcribeAll`
 * marks the chosen ones as transcribing, hears them side by side and notes the change once all
 * have ended. Each hearing asks for words, looks its interview up again, then lands the answer or
 * records the failure, and asks for the framing either way. Ids that were turned down wait in
 * `refusedHearings` until `relistenRefused` takes them up. Face scans are started here as well,
 * and the host's progress is sorted to the scan or to the interview.
 */
import { lumvex } from '../../../bridge/client.ts';
import type { StreetProgress } from '../../../bridge/records/host.ts';
import { isPreviewRefusal, type PreviewAnswer } from '../../../shared/records/preview.ts';
import { maxPeopleForJob } from '../../lib/jobs/framingOptions.ts';
import { bridgeUpdate } from '../../lib/street/bridge/bridgeUpdate.ts';
import type { StreetSource } from '../../lib/street/cut/records.ts';
import { scanReach } from '../../lib/street/framing/streetDoc.ts';
import {
  heardStatus,
  relistenHint,
  speakerHintFor,
  withoutCleared,
  wordFromPreview,
} from '../../lib/street/hearing.ts';
import { noteChange } from '../../lib/undo/undoRouter.ts';
import { previewAllowed, previewAnswer } from '../previews/previewAnswer.ts';
import { lookFor } from '../projects/modeLooks.ts';
import { ensureFraming } from './framing/ensureFraming.ts';
import { framingFor } from './framing/faceSources.ts';
import { orNull } from './hostRuns.ts';
import { mintContext } from './people/cards.ts';
import { patchSource, setStreet, sourceOf, sourcesWith, street } from './streetState.ts';
import { useFaceScan } from './useFaceScan.ts';

/** Interviews that are heard again once the account may use the AI. */
export const refusedHearings = new Set<string>();

const peopleCount = () => lookFor('street').look.peopleCount;

/**
 * Without permission the host isn't asked at all, and the null goes through the same steps as a
 * real answer.
 */
async function askForWords(
  { id, path, durationSec }: StreetSource,
  hint: number,
): Promise<PreviewAnswer | null> {
  const isAllowed = previewAllowed();
  const options = { profile: 'street', speakers: { min: 1, max: hint } } as const;
  const answer = isAllowed
    ? await lumvex().previewCaptions(path, durationSec, 'English', null, options)
    : null;
  // A request that throws doesn't get this far, so a mere failure leaves the set as it is.
  if (!isAllowed || isPreviewRefusal(answer)) refusedHearings.add(id);
  else refusedHearings.delete(id);
  return previewAnswer<PreviewAnswer>(answer, Date.now(), 'street');
}

/**
 * Words, status and speakers are written in one update. The answer is the literal true because
 * `hear` tells success by it.
 */
function landWords(source: StreetSource, answer: PreviewAnswer, speakerHint: number): true {
  const { id } = source;
  const words = answer.words.map(wordFromPreview);
  // Only an interview that already had words goes through `withoutCleared`. On a first hearing the
  // object stays the same, which makes `edited` below false.
  const speakers = source.words.length > 0 ? withoutCleared(source.speakers) : source.speakers;
  const bridged =
    street().whoTalks === 'auto'
      ? bridgeUpdate(street(), id, speakers, words, framingFor(id), {
          ...mintContext(street().sources)(id),
          edited: speakers !== source.speakers,
        })
      : null;
  // When the voices were bridged, the speakers are already in the bridged sources. Adding them
  // here as well would put the ones from before the bridge on top.
  const heard: Partial<StreetSource> = {
    words,
    status: heardStatus(source.durationSec),
    phase: undefined,
    speakerHint,
    ...(answer.provider && { provider: answer.provider }),
    ...(!bridged && { speakers }),
  };
  // `sources` has to follow the spread: it replaces the bridged list with the one that also holds
  // the new words.
  setStreet({ ...bridged, sources: sourcesWith(id, heard, bridged?.sources) });
  return true;
}

/**
 * The hint is fixed before the request, so the one that is stored is the one that was asked with,
 * even if the people count changes meanwhile.
 */
async function hear(asked: StreetSource): Promise<void> {
  const { id, words, durationSec } = asked;
  const hint = speakerHintFor(asked.speakers, peopleCount());
  const hasLanded = await orNull(async () => {
    const answer = await askForWords(asked, hint);
    // Read again because the interview may have been edited or removed during the request; `asked`
    // is only the state from before it.
    const source = sourceOf(id);
    return answer && source && landWords(source, answer, hint);
  });
  // An interview that had words keeps them and is only marked as failed to relisten. One without
  // words gets 'error', which a later call without ids picks up again.
  if (!hasLanded)
    patchSource(id, {
      phase: undefined,
      ...(words.length > 0
        ? { status: heardStatus(durationSec), relistenFailed: true }
        : { status: 'error' }),
    });
  void ensureFraming(id);
}

/** Without ids: every interview that wasn't heard yet. */
export async function transcribeAll(ids?: readonly string[]): Promise<void> {
  const { sources } = street();
  // Given ids may include interviews that were heard already, but not one that is being heard now.
  // An empty list chooses nothing, unlike a missing one.
  const chosen = sources.filter(({ id, status }) =>
    ids ? ids.includes(id) && status !== 'transcribing' : status === 'pending' || status === 'error',
  );
  if (chosen.length === 0) return;
  const started = { status: 'transcribing', phase: undefined, relistenFailed: undefined } as const;
  setStreet({
    error: null,
    sources: sources.map((source) => (chosen.includes(source) ? { ...source, ...started } : source)),
  });
  // `orNull` turns a failed request into null, so one interview's failure doesn't cut short the
  // wait for the others.
  await Promise.all(chosen.map(hear));
  noteChange();
}

const isWorthRelistening = ({ speakers, speakerHint }: StreetSource): boolean =>
  relistenHint(speakers, peopleCount(), speakerHint, street().whoTalks) !== null;

export async function relisten(sourceId: string): Promise<void> {
  const source = sourceOf(sourceId);
  if (source && isWorthRelistening(source)) await transcribeAll([sourceId]);
}

export function relistenRefused(): Promise<void> {
  // Collected before the set is emptied. Interviews that are refused once more add themselves
  // again, and those not worth another hearing are dropped.
  const waiting = street().sources.filter(
    (source) => refusedHearings.has(source.id) && (source.words.length === 0 || isWorthRelistening(source)),
  );
  refusedHearings.clear();
  return transcribeAll(waiting.map(({ id }) => id));
}

export function startFaceScan(sourceId: string): void {
  const source = sourceOf(sourceId);
  if (!source) return;
  const cap = maxPeopleForJob(peopleCount());
  void useFaceScan.getState().scan(sourceId, source.path, scanReach(source.durationSec), cap);
}

export function receiveProgress(event: StreetProgress): void {
  // The host names the recording by its path, not by the interview's id. Progress for a path that
  // isn't open is ignored.
  const source = street().sources.find(({ path }) => path === event.path);
  if (!source) return;
  if (event.phase === 'faces') useFaceScan.getState().report(source.id, event.pct);
  else patchSource(source.id, { phase: event.phase });
}
