/*
 * Carries out the shortcuts of the street mode. An id from the table becomes a call on the actions
 * passed in, and for most of them a refusal is announced with its reason. The result tells whether
 * the key was handled, which isn't the same as whether the action worked.
 */
import type { StreetKeys, StreetTarget } from '../modes/modeActions.ts';
import { PERSON_PREFIX } from './shortcuts.ts';

type Announce = (text: string) => void;

export const FACE_MISSING_NOTE = 'Framing unchanged — name their face under People';

/** Starts a turn and tells what is missing; true when it started. */
export function startTurnOrSay(
  start: () => boolean,
  announce: Announce,
  faceMissing?: () => boolean,
): boolean {
  // Must run before `faceMissing`, which is asked only about a turn that did start.
  const started = start();
  if (!started) announce('Nothing to start here');
  else if (faceMissing?.()) announce(FACE_MISSING_NOTE);
  return started;
}

/** The key counts as handled whether the action worked or was refused with a reason. */
function orSay(done: boolean, refusal: string, announce: Announce): true {
  if (!done) announce(refusal);
  return true;
}

export function handleStreetKey(id: string, keys: StreetKeys, announce: Announce): boolean {
  const switchTo = (target: StreetTarget): true => {
    startTurnOrSay(() => keys.switchTo(target), announce, keys.faceMissing);
    return true;
  };
  switch (id) {
    case 'turn-start':
      return keys.lastUsed
        ? switchTo(keys.lastUsed)
        : orSay(false, 'Click a person first — or press 1 to 4', announce);
    case 'turn-end':
      return orSay(keys.endTurn(), 'Nobody is talking here', announce);
    case 'turn-prev':
      // Unlike the cases above, a jump passes on the action's own answer, and nothing is
      // announced.
      return keys.jump(-1);
    case 'turn-next':
      return keys.jump(1);
    case 'piece-start':
    case 'piece-end': {
      const trimmed = keys.trimHere(id === 'piece-start' ? 'start' : 'end');
      return orSay(trimmed, 'Nothing to trim here — put the playhead inside the piece', announce);
    }
    case 'frame-edit':
      return keys.toggleFrameEdit();
  }
  if (!id.startsWith(PERSON_PREFIX)) return false;
  // "person-3" gives 3, so index 2. A digit beyond the people present finds nobody and counts as
  // unhandled.
  const person = keys.people[Number(id.slice(PERSON_PREFIX.length)) - 1];
  return person ? switchTo(person.target) : false;
}
