import { centreCropTimeline } from '../../shared/framing/wholeShot.ts';
import type {
  PunchRhythm,
  ReframeCrop,
  ReframeSegment,
  ReframeTimeline,
} from '../../shared/records/framing.ts';
import { roundMs, type Span } from '../../shared/records/time.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import type { Scan } from '../scan/scan.ts';
import { bindVoices } from './bindVoices.ts';
import { createCamera } from './camera.ts';
import { castOf } from './castOf.ts';
import { chooseViews, DEFAULT_PACE, isSameView, splitOf, type View } from './chooseViews.ts';
import { divideCrowdedShots } from './divideCrowdedShots.ts';
import { facesDuring } from './facesDuring.ts';
import { leadingCast } from './leadingCast.ts';
import { createPunchIns } from './punchIns.ts';
import { type Actor, scenesOf } from './scene.ts';
import { runsOf, STEP_SEC } from './steps.ts';
import { trackNumbers } from './trackNumbers.ts';
import { whoTalks } from './whoTalks.ts';

export interface FramingWish {
  /** In source seconds; their speaker labels count where they have any. */
  words: readonly TranscriptWord[];
  /** The seconds at which the speaker labels begin anew, ascending. */
  speakerParts?: readonly number[];
  maxPeople: number | null;
  /** Street's rhythm; without it nothing is punched in on. */
  rhythm?: PunchRhythm;
}

const WHOLE_SHOT: View = { actors: [] };

/**
 * Frames what a scan saw, in source seconds.
 * 1. Each shot becomes a scene: who is in it, whose mouth moves and whose words are heard, for each tenth of a second.
 * 2. Labelled voices are bound to faces, and the talker of each step is chosen.
 * 3. The turns are edited into views: one person, a split frame, and for Street its punch-ins.
 * 4. The camera gives each view its crops.
 */
export function frameScan(
  seen: Scan,
  { words, speakerParts = [], maxPeople, rhythm }: FramingWish,
): ReframeTimeline {
  const scan = divideCrowdedShots(seen);
  const { width, height } = scan;
  const inPicture = castOf(scan);
  const everybody = scenesOf(scan, words, speakerParts, inPicture);
  const scenes =
    maxPeople === null ? everybody : scenesOf(scan, words, speakerParts, leadingCast(everybody, maxPeople));
  const bindings = bindVoices(scenes);
  const camera = createCamera(scan);
  // Street gives each track a name, so there a person has only one.
  const tracks = trackNumbers(scan, !rhythm);
  const pace = rhythm
    ? { shortestShotSec: rhythm.minShotMs / 1000, crosstalkSec: rhythm.crosstalkMs / 1000 }
    : DEFAULT_PACE;
  const wideOn = (talker: Actor, listener: Actor): View => {
    if (camera.isInWholeShot(talker) && camera.isInWholeShot(listener)) return WHOLE_SHOT;
    return camera.canSplit(talker, listener) ? splitOf(talker, listener) : { actors: [talker] };
  };
  const punchIns = rhythm && createPunchIns(rhythm, bindings, wideOn);
  const centred = centreCropTimeline(width, height, 1).segments[0]!.crops[0]!;
  const wholeShot = ({ start, end }: Span): ReframeCrop => ({
    ...centred,
    keyframes: [start, end].map((t) => ({ ...centred.keyframes[0]!, t })),
  });

  const segments: ReframeSegment[] = [];
  scenes.forEach((scene, index) => {
    const chosen =
      scene.actors.length > 0
        ? chooseViews(scene, whoTalks(scene, bindings), bindings, pace, camera.canSplit)
        : [WHOLE_SHOT];
    const views = punchIns ? punchIns(scene, chosen) : chosen;
    // Without gaps: what lies between two stretches is cut out, but a frame on the edge must find its crop.
    const sceneEnd = scenes[index + 1]?.start ?? scene.end;
    for (const { from, to, value: view } of runsOf(views, isSameView)) {
      const end = to === views.length ? sceneEnd : roundMs(scene.start + to * STEP_SEC);
      const continuesWholeShot = view === WHOLE_SHOT && segments.at(-1)?.crops[0]?.track === centred.track;
      const span = {
        start: continuesWholeShot ? segments.pop()!.start : roundMs(scene.start + from * STEP_SEC),
        end,
      };
      const crops = view.actors.map((actor) => ({
        track: tracks.get(actor.sighting)!,
        ...camera.cropOf(scene, view, actor, span),
      }));
      const faces = facesDuring(span, inPicture[index]!, tracks, scan);
      segments.push({
        ...span,
        layout: crops.length === 2 ? 'split' : 'single',
        ...(view.punch && { punch: true }),
        crops: crops.length > 0 ? crops : [wholeShot(span)],
        ...(faces.length > 1 && { faces }),
      });
    }
  });

  // Of a label that several parts use, the part that says the most comes last and stays.
  const bound = [...bindings].sort(([, a], [, b]) => a.steps - b.steps);
  const heard = words.filter(({ start, end }) => end > segments[0]!.start && start < segments.at(-1)!.end);
  return {
    version: 1,
    width,
    height,
    speakers: Object.fromEntries(bound.map(([{ label }, { people }]) => [label, { track: people[0]! }])),
    labelsSeen: new Set(heard.flatMap(({ speaker }) => speaker ?? [])).size,
    segments,
  };
}
