/*
 * Shows the whole frame of the interview under the playhead, with clickable boxes over the faces
 * and a chip for each charted person below. The outer component maps the playhead to a source and
 * a time in it; the inner one derives tracks and chips from the interview's facts and the follows.
 * React renders the boxes, but their positions are written straight to the DOM on frame ticks, so
 * playback needs no render per frame. Clicks are tested against faces computed for the moment on
 * screen, and a plan decides what the click does.
 */
import { type CSSProperties, type MouseEvent, useLayoutEffect, useMemo, useRef } from 'react';
import { useShallow } from 'zustand/shallow';
import { liveFrameTime, subscribeFrame } from '../../../lib/player/frameClock.ts';
import { sourceIn, sourceToMaster } from '../../../lib/street/cut/assemble.ts';
import { type InterviewFacts, scanShownOf } from '../../../lib/street/master/interviewCards.ts';
import { masterSourceFor } from '../../../lib/street/master/masterCapture.ts';
import { masterChips } from '../../../lib/street/master/masterChips.ts';
import {
  clickBoxAt,
  facesAt,
  hitFace,
  type MasterFace,
  masterClickPlan,
} from '../../../lib/street/master/masterFaces.ts';
import { masterTracks, nearestSighting } from '../../../lib/street/master/masterTracks.ts';
import { piecesOf } from '../../../store/street/streetState.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { useFollows, useInterviewFacts, useStreetPeople } from '../../../store/street/useStreetPeople.ts';
import { askWhoThisIs, startTurnAloud } from '../people/personActions.ts';
import { openMasterFace } from './AddFaceRow.tsx';
import styles from './StreetMaster.module.css';
import { useMasterPicture } from './useMasterPicture.ts';

const street = useStreet.getState;
const placeAt = (masterSec: number) => masterSourceFor(piecesOf(street()), street().sources, masterSec);

/**
 * Faces are stored by their centre, in fractions of the picture. With x 0.5 and w 0.2 the left
 * edge is 0.4, giving left 40% and width 20%.
 */
const boxStyle = ({ x, y, w, h }: MasterFace) => ({
  left: `${(x - w / 2) * 100}%`,
  top: `${(y - h / 2) * 100}%`,
  width: `${w * 100}%`,
  height: `${h * 100}%`,
});

/**
 * Moves or hides boxes that React has already rendered and creates none. A box is matched to its
 * face through data-track, so the attribute in the markup and the selector here must stay in step.
 */
function placeBoxes(layer: HTMLElement, faces: readonly MasterFace[]): void {
  for (const box of layer.querySelectorAll<HTMLElement>('[data-track]')) {
    const face = faces.find(({ track }) => `${track}` === box.dataset.track);
    box.hidden = !face;
    if (face) Object.assign(box.style, boxStyle(face));
  }
}

interface MasterShotProps {
  sourceId: string;
  sourceSec: number;
  facts: InterviewFacts;
}

function MasterShot({ sourceId, sourceSec, facts }: MasterShotProps) {
  const { scan, doc, draft, speakers } = facts;
  const { cards } = useStreetPeople();
  const people = useStreet((state) => state.people);
  const whoTalks = useStreet((state) => state.whoTalks);
  const armed = useStreet((state) => state.addFaceArmed);
  const follows = useFollows(sourceId);
  const canvas = useRef<HTMLCanvasElement>(null);
  const layer = useRef<HTMLDivElement>(null);
  useMasterPicture(canvas, sourceId);

  // Kept between renders until an input changes, since the playhead re-renders this component
  // often. The chips are built from the tracks, so both come out of one pass.
  const { shown, tracks, chips } = useMemo(() => {
    const shown = scanShownOf(facts, whoTalks);
    const tracks = masterTracks(facts.scan, facts.doc, facts.draft, facts.speakers.added, follows, shown);
    return { shown, tracks, chips: masterChips(tracks, cards, facts.speakers.faces, people) };
  }, [facts, whoTalks, follows, cards, people]);
  // Takes a time in the source, not in the cut. The markup, the frame ticks and the click test all
  // share it, so they agree on which faces exist at a given time.
  const facesOf = (t: number) => facesAt(scan, doc, draft, speakers.added, follows, t, shown);

  /** While the cut plays, the store's playhead lags behind the picture. */
  function shownSec(): number {
    // The frame clock comes first and the store's playhead stands in when it gives no time. If the
    // live time has already moved on to another interview, the time from the props is used,
    // because a time from a different source would place the wrong faces.
    const live = placeAt(liveFrameTime() ?? street().playhead);
    return live?.sourceId === sourceId ? live.sourceSec : sourceSec;
  }

  // Without a dependency list this runs after every render and subscribes anew, so the frame
  // callback sees the current faces and times. A fixed list would risk a stale closure. As a
  // layout effect it corrects the boxes before the browser paints.
  useLayoutEffect(() => {
    const place = () => layer.current && placeBoxes(layer.current, facesOf(shownSec()));
    place();
    return subscribeFrame(place);
  });

  // Serves both the left click and the context menu; the event type tells them apart.
  function onClick(event: MouseEvent): void {
    const right = event.type === 'contextmenu';
    if (right) {
      event.preventDefault();
      event.stopPropagation();
    }
    const { left, top, width, height } = event.currentTarget.getBoundingClientRect();
    // The click becomes a fraction of the layer, the same scale as the faces: 105 px into a layer
    // 420 px wide gives x 0.25. The time is read once, so the click box and the hit test refer to
    // the same moment.
    const [x, y, t] = [(event.clientX - left) / width, (event.clientY - top) / height, shownSec()];
    const hasWords = !!sourceIn(street().sources, sourceId)?.words.length;
    const click = clickBoxAt(doc, scan, x, y, t);
    const plan = masterClickPlan(hitFace(facesOf(t), x, y), { right, armed, hasWords, click });
    if (plan?.kind === 'name') askWhoThisIs(event, sourceId, plan.track, cards);
    if (plan?.kind === 'claim') street().pickFaceHere(sourceId, plan.track);
    // Ends in the same store call as a claim, but goes through startTurnAloud instead of calling
    // it directly.
    if (plan?.kind === 'talk') startTurnAloud(() => street().pickFaceHere(sourceId, plan.track));
    if (plan?.kind !== 'add') return;
    // Arming lasts for one added face, so it is switched off before the row opens.
    if (armed) street().armAddFace(false);
    openMasterFace(sourceId, click, cards, event, doc, draft);
  }

  function goTo(track: number): void {
    // An unknown track yields no spans. If there is no sighting, or the sighting has no place in
    // the cut, masterSec is null and the playhead stays where it is.
    const seenSec = nearestSighting(tracks.find((one) => one.track === track)?.spans ?? [], sourceSec);
    const masterSec = seenSec === null ? null : sourceToMaster(piecesOf(street()), sourceId, seenSec);
    if (masterSec !== null) street().setPlayhead(masterSec);
  }

  const hint = armed
    ? 'Click where they are in the picture'
    : 'Click a person to give them this moment — right-click to say who they are';
  const colourOf = (track: number) =>
    ({ '--person': chips.find((chip) => chip.track === track)?.color ?? 'var(--muted)' }) as CSSProperties;
  return (
    <section className={styles.master} aria-label="Master shot">
      <div className={styles.monitor} data-armed={armed || undefined}>
        <div className={styles.picture}>
          <canvas ref={canvas} width={420} height={236} />
          {/* biome-ignore lint/a11y: the keyboard reaches the same people in the bar under the stage. */}
          <div ref={layer} className={styles.faces} title={hint} onClick={onClick} onContextMenu={onClick}>
            {facesOf(sourceSec).map(({ track }) => (
              <i key={track} data-track={track} style={colourOf(track)} />
            ))}
          </div>
        </div>
      </div>
      {armed && <p className={styles.hint}>{hint}</p>}
      {chips.length > 0 && (
        <div className={styles.chips}>
          {chips.map(({ track, label }) => (
            <button
              key={track}
              type="button"
              style={colourOf(track)}
              title={`Go to where ${label} is on camera`}
              onClick={() => goTo(track)}
            >
              {label}
            </button>
          ))}
        </div>
      )}
    </section>
  );
}

/** The uncropped picture of the interview under the playhead, where the user says who is who and who talks. */
export function StreetMaster() {
  // The selector may build a new object on each store change; the shallow comparison stops a
  // re-render while its fields stay equal.
  const place = useStreet(
    useShallow((state) => masterSourceFor(piecesOf(state), state.sources, state.playhead)),
  );
  // Hooks must run on every render, so a missing place is passed on as null instead of returning
  // early.
  const facts = useInterviewFacts(place?.sourceId ?? null);
  return place && facts && <MasterShot {...place} facts={facts} />;
}
