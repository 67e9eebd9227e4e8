/*
 * Puts a button over the picture for each marker worked out from the layout, the added people,
 * whom the framing follows and the time in the source. A click gives that person the turn, and a
 * right-click asks who it is. Without an interview or its layout nothing is drawn.
 */
import { sourceIn } from '../../../lib/street/cut/assemble.ts';
import { faceCardOf } from '../../../lib/street/people/personCards.ts';
import { themeForTrack } from '../../../lib/street/people/themes.ts';
import { personMarkers, spreadMarkers } from '../../../lib/street/stage/personMarkers.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { useFollows, useSourceSec, useStreetPeople } from '../../../store/street/useStreetPeople.ts';
import { IconChevronLeft, IconChevronRight } from '../../controls/Icons.tsx';
import { askWhoThisIs, giveTurn } from '../people/personActions.ts';
import styles from './StreetPersonMarkers.module.css';

/** Where the interview's other people stand; a click gives one of them the turn. */
export function StreetPersonMarkers() {
  const { sourceId, doc, cards } = useStreetPeople();
  const sourceSec = useSourceSec();
  const added = useStreet(({ sources }) => sourceIn(sources, sourceId ?? '')?.speakers.added);
  const follows = useFollows(sourceId);
  if (sourceId === null || !doc) return null;
  return (
    <div className={styles.markers}>
      {spreadMarkers(personMarkers(doc, added, follows, sourceSec)).map(
        ({ track, x, y, offscreen, framedSec }) => {
          const { label, color } = themeForTrack(cards, track);
          // A null `framedSec` means the person is seen at this moment; otherwise it is a time in
          // seconds, so 12.34 reads "last framed here at 12.3s".
          const seen = framedSec === null ? 'seen here' : `last framed here at ${framedSec.toFixed(1)}s`;
          // `x` and `y` are fractions of the stage. At x = 0.9 the button starts at 90% and is
          // pulled back by 90% of its own width; at exactly 0 or 1 it touches the edge and gets an
          // arrow pointing that way.
          return (
            <button
              key={track}
              type="button"
              className={styles.marker}
              // Moved back by as much of its own size, so that it stays whole at an edge.
              style={{
                left: `${x * 100}%`,
                top: `${y * 100}%`,
                translate: `${-x * 100}% ${-y * 100}%`,
                color,
              }}
              data-offscreen={offscreen || undefined}
              title={`${label} — ${seen}. Click to show them from here. Right-click to say who this is.`}
              onClick={() => giveTurn({ personId: faceCardOf(cards, track)?.personId ?? null, track, label })}
              onContextMenu={(event) => {
                // Keeps the browser's own menu closed, and the next call keeps the stage around
                // the marker from handling the same click.
                event.preventDefault();
                event.stopPropagation();
                askWhoThisIs(event, sourceId, track, cards);
              }}
            >
              {x === 0 && <IconChevronLeft size={12} />}
              <span>{label}</span>
              {x === 1 && <IconChevronRight size={12} />}
            </button>
          );
        },
      )}
    </div>
  );
}
