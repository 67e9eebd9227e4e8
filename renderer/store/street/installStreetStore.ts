/*
 * Ties the street store to what happens around it for as long as it is installed. Changes of
 * account, look, undo, saved fields, layouts, face scans and host progress each lead to a hearing,
 * a new framing or a save. The listeners compare the state with the one before, so that they act
 * on a real change and not on each update. Their stop functions are gathered in one list, which
 * the returned function runs through.
 */
import { lumvex } from '../../../bridge/client.ts';
import { streetPunchKey } from '../../../shared/framing/punchRhythm.ts';
import { registerFlush } from '../../lib/flush/flushRegistry.ts';
import { streetLayoutKey } from '../../lib/framing/layoutKeys.ts';
import { registerUndoDomain, subscribeUndoRouter } from '../../lib/undo/undoRouter.ts';
import { useAuth } from '../account/useAuth.ts';
import { installLayoutUndo } from '../framing/layoutUndo.ts';
import { useLayoutDoc } from '../framing/useLayoutDoc.ts';
import { onLookChange } from '../projects/modeLooks.ts';
import { reseedFraming, reseedOutdated } from './framing/derivation.ts';
import { framingOf } from './framing/derivedFramings.ts';
import { ensureFraming } from './framing/ensureFraming.ts';
import { zoomAllTurns } from './framing/frameTurns.ts';
import { receiveProgress, relistenRefused } from './hearings.ts';
import { flushStreet, schedulePersist } from './persistence.ts';
import { street, streetFields } from './streetState.ts';
import { streetUndo } from './streetUndo.ts';
import { useFaceScan } from './useFaceScan.ts';

/** A drag on a rhythm slider asks the engine once. */
const PUNCH_RHYTHM_DEBOUNCE_MS = 300;

/** The playhead is not among them: playing would put the save off for as long as it lasts. */
const SAVED_FIELDS = ['sources', 'timeline', 'people', 'whoTalks'] as const;

const mayHear = ({ user, canUseAi }: ReturnType<typeof useAuth.getState>): boolean => !!user && canUseAi;

/**
 * Drops each framing that wasn't placed by hand and asks for it anew; the hand-edited ones are
 * left alone.
 */
function frameAnew(): void {
  for (const { id } of street().sources) {
    if (framingOf(id)?.handEdited) continue;
    useLayoutDoc.getState().clear(streetLayoutKey(id));
    void ensureFraming(id);
  }
}

/** Connects the store to the account, the editor's settings, the host, saving and undo. */
export function installStreetStore(): () => void {
  let rhythmTimer: ReturnType<typeof setTimeout> | undefined;
  installLayoutUndo('street');
  registerUndoDomain('street', streetUndo);
  const stops = [
    useAuth.subscribe((state, before) => {
      // Acts only on the step from not allowed to allowed. Later account updates that keep the
      // permission don't start the hearings again.
      if (mayHear(state) && !mayHear(before)) void relistenRefused();
    }),
    onLookChange('street', ({ punchAmount, trackingMode, punchRhythm, peopleCount }, before) => {
      if (street().sources.length === 0) return;
      // Zoom and tracking take effect at once, while a new rhythm or people count goes on to the
      // delayed part below.
      if (punchAmount !== before.punchAmount || trackingMode !== before.trackingMode) {
        zoomAllTurns();
        reseedFraming();
      }
      // The rhythm is compared by its key, so a new object that gives the same key doesn't count
      // as a change.
      if (
        peopleCount === before.peopleCount &&
        streetPunchKey(punchRhythm) === streetPunchKey(before.punchRhythm)
      )
        return;
      // Each change starts the wait over: changes at 0, 100 and 250 ms lead to a single run at 550
      // ms.
      clearTimeout(rhythmTimer);
      rhythmTimer = setTimeout(frameAnew, PUNCH_RHYTHM_DEBOUNCE_MS);
    }),
    () => clearTimeout(rhythmTimer),
    subscribeUndoRouter(reseedOutdated),
    registerFlush('street', flushStreet),
    streetFields.subscribe((state, before) => {
      // Fields are compared by identity, so an array changed in place would not be saved.
      if (SAVED_FIELDS.some((field) => state[field] !== before[field])) schedulePersist();
    }),
    useLayoutDoc.subscribe(schedulePersist),
    useFaceScan.subscribe(({ bySource }, before) => {
      // Keeps the ids whose result is a different object than before. Updates that only move the
      // progress leave the list empty.
      const landed = Object.entries(bySource).flatMap(([id, { found }]) =>
        found && found !== before.bySource[id]?.found ? id : [],
      );
      if (landed.length === 0) return;
      schedulePersist();
      // A marked person is framed where the scan saw them then. In Automatic it would only take the engine's cut away.
      if (street().whoTalks === 'manual') reseedFraming(landed);
    }),
    lumvex().onStreetProgress(receiveProgress),
  ];
  // One of the stops clears the rhythm timer, so no delayed framing runs after the store was
  // disconnected.
  return () => {
    for (const stop of stops) stop();
  };
}
