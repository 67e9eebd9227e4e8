/*
 * Puts the street timeline together: length, cache key and status are derived from the pieces and
 * stores and go to the dock, with the lanes as its children. The track reports when a drag begins
 * and ends; in between, length and key come from the pieces held at the press, while the lanes go
 * on reading the live cut. A refused edit leaves its message underneath until it is dismissed.
 */
import { useMemo, useState } from 'react';
import { STREET_LAYOUT_PREFIX } from '../../../lib/framing/layoutKeys.ts';
import { assembledDuration } from '../../../lib/street/cut/assemble.ts';
import type { StreetPiece } from '../../../lib/street/cut/records.ts';
import { streetDockState } from '../../../lib/street/dock/streetDockState.ts';
import type { DockSource } from '../../../lib/timeline/dockStatus.ts';
import { windowCacheKey } from '../../../lib/timeline/rememberedViews.ts';
import { useRender } from '../../../store/exports/useRender.ts';
import { useReframe } from '../../../store/previews/useReframe.ts';
import { streetPlayback } from '../../../store/street/streetPlayback.ts';
import { setStreet } from '../../../store/street/streetState.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { useStreetPieces } from '../../../store/street/useStreetPieces.ts';
import { Button } from '../../controls/Button.tsx';
import { TimelineDock } from '../../timeline/TimelineDock.tsx';
import { SpeakerLane } from './SpeakerLane.tsx';
import styles from './StreetDock.module.css';
import { StreetPunchLane } from './StreetPunchLane.tsx';
import { StreetTextLanes } from './StreetTextLanes.tsx';
import { StreetTrack } from './StreetTrack.tsx';

function useDockSource(pieces: readonly StreetPiece[]): DockSource {
  const durationSec = assembledDuration(pieces);
  // Every piece adds its source and range, so source a from 0 to 5 followed by b from 2 to 4 reads
  // `a:0-5|b:2-4`. Trimming or reordering therefore changes the text.
  const cacheKey = useMemo(() => {
    const source = pieces.map(({ sourceId, start, end }) => `${sourceId}:${start}-${end}`).join('|');
    return windowCacheKey({ mode: 'street', source, durationSec });
  }, [pieces, durationSec]);
  const isLaunching = useStreet((state) => state.rendering);
  const isRunning = useRender((state) => state.exporting);
  // The selectors inside this call return a number or a boolean, so the dock renders again when an
  // answer changes, not at each change within the lists. Previews whose key lacks the street
  // prefix do not count as framing. As hooks, these calls must stay unconditional.
  const status = streetDockState({
    sourceCount: useStreet(({ sources }) => sources.length),
    transcribing: useStreet(({ sources }) => sources.some((source) => source.status === 'transcribing')),
    durationSec,
    rendering: isLaunching || isRunning,
    framing: useReframe(({ byClip }) =>
      Object.entries(byClip).some(
        ([key, preview]) => key.startsWith(STREET_LAYOUT_PREFIX) && preview.status === 'loading',
      ),
    ),
  });
  return { durationSec, cacheKey, status };
}

/** Why an edit of the cut or an export was refused. */
function Refusal() {
  const error = useStreet((state) => state.error);
  if (!error) return null;
  return (
    <div className={styles.refusal}>
      <p role="alert">{error}</p>
      <Button look="link" onClick={() => setStreet({ error: null })}>
        Dismiss
      </Button>
    </div>
  );
}

export function StreetDock() {
  const pieces = useStreetPieces();
  // While a piece is dragged the view keeps to the cut of the press: else the scale would change under the pointer.
  const [held, setHeld] = useState<readonly StreetPiece[] | null>(null);
  // useDockSource is called within the markup, which holds as long as no early return comes before
  // it.
  return (
    <div className={styles.dock}>
      <TimelineDock source={useDockSource(held ?? pieces)} playback={streetPlayback} hasLanes>
        <StreetTextLanes />
        <StreetTrack onDragging={(isDragging) => setHeld(isDragging ? pieces : null)} />
        <SpeakerLane />
        <StreetPunchLane />
      </TimelineDock>
      <Refusal />
    </div>
  );
}
