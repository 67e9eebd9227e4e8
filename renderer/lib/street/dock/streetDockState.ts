/*
 * Picks the dock's message from the facts about a cut; the first check that holds wins, so their
 * order sets which message shows.
 */
import { type DockStatus, quiet, ready } from '../../timeline/dockStatus.ts';

interface StreetDockFacts {
  sourceCount: number;
  transcribing: boolean;
  durationSec: number;
  rendering: boolean;
  framing: boolean;
}

export function streetDockState(facts: StreetDockFacts): DockStatus {
  if (facts.sourceCount === 0) return quiet('no-source', 'Drop your interviews to see the cut.');
  if (facts.transcribing) return quiet('analyzing', 'Listening to the interviews…');
  // Written as a negation so that a length of NaN counts as empty too.
  if (!(facts.durationSec > 0)) return quiet('no-source', 'Nothing left in the cut — bring some words back.');
  if (facts.rendering) return ready('Making the video…');
  return ready(facts.framing ? 'Finding faces in the interviews…' : null);
}
