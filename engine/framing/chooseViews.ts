import type { Binding } from './bindVoices.ts';
import { usualPlace } from './faceAtTime.ts';
import type { Actor, Scene } from './scene.ts';
import type { Voice } from './speechSteps.ts';
import { movingMean, type Run, runsOf, stepsIn } from './steps.ts';
import { isVoiceOf } from './whoTalks.ts';

/** What the output shows during a step: one person, two in a split frame (the top one first), or the whole shot. */
export interface View {
  actors: readonly Actor[];
  punch?: true;
}

interface Pace {
  shortestShotSec: number;
  /** Two voices at once for this long are crosstalk. */
  crosstalkSec: number;
}

export const DEFAULT_PACE: Pace = { shortestShotSec: 1, crosstalkSec: 0.7 };

/** Cutting along with several turns shorter than this would flicker. */
const QUICK_TURN_SEC = 1.8;
const SHORTEST_SPLIT_SEC = 1.6;
/** A split frame stays through a single view shorter than this. */
const SPLIT_GAP_SEC = 2;
/** Without labels: two mouths that both move this much, for this long, talk at once or in turns too quick to tell. */
const BOTH_TALK = { activity: 0.4, sec: 2.5 };

export const isSameView = (a: View, b: View): boolean =>
  a.punch === b.punch &&
  a.actors.length === b.actors.length &&
  a.actors.every((one, i) => one === b.actors[i]);

/** The person on the left is on top, so that nobody changes panes between two split frames. */
export const splitOf = (a: Actor, b: Actor): View => ({
  actors: usualPlace(a.sighting).x <= usualPlace(b.sighting).x ? [a, b] : [b, a],
});

const isVisible = ({ actors }: View, from: number, to: number): boolean =>
  actors.every(({ visible }) => !visible.slice(from, to).includes(false));

function quickExchanges(talkers: readonly Actor[]): Run<View>[] {
  const turns = runsOf(talkers);
  const isQuick = (turn?: Run<Actor>): boolean => !!turn && turn.to - turn.from < stepsIn(QUICK_TURN_SEC);
  return turns.flatMap((turn, index) => {
    const [before, next, after] = [turns[index - 1], turns[index + 1], turns[index + 2]];
    // The shot's own start or end may have shortened a turn; then it takes a third to make an exchange.
    const isWhole = (before && after) || isQuick(before) || isQuick(after);
    if (!next || !isQuick(turn) || !isQuick(next) || !isWhole) return [];
    return [{ from: turn.from, to: next.to, value: splitOf(turn.value, next.value) }];
  });
}

function crosstalk(
  scene: Scene,
  talkers: readonly Actor[],
  bindings: ReadonlyMap<Voice, Binding>,
  pace: Pace,
): Run<View>[] {
  const lasting = new Map(
    scene.actors.map((actor) => {
      const capped = actor.activity.map((value, step) =>
        scene.heard[step]!.kind === 'aside' ? 0 : Math.min(1, value ?? 0),
      );
      return [actor, movingMean(capped, stepsIn(BOTH_TALK.sec / 2))];
    }),
  );
  const both = scene.heard.map(({ kind, voices }, step): View & { sec: number } => {
    const talker = talkers[step]!;
    const isLabelled = kind === 'pause' ? bindings.size > 0 : voices.some((voice) => bindings.has(voice));
    const talks = (actor: Actor): boolean =>
      isLabelled
        ? kind === 'speech' && voices.some((voice) => isVoiceOf(voice, actor, bindings))
        : lasting.get(actor)![step]! >= BOTH_TALK.activity;
    const other =
      talks(talker) && scene.actors.find((actor) => actor !== talker && actor.visible[step] && talks(actor));
    // At every change of talker both windows hold some talk, but not for long.
    return other
      ? { ...splitOf(talker, other), sec: isLabelled ? pace.crosstalkSec : BOTH_TALK.sec / 2 }
      : { actors: [], sec: 0 };
  });
  return runsOf(both, isSameView)
    .filter(({ from, to, value }) => value.actors.length > 0 && to - from >= stepsIn(value.sec))
    .map(({ from, to, value }) => ({ from, to, value: { actors: value.actors } }));
}

/** Gives each view that is too short to a neighbour whose people are in sight meanwhile, the shortest first. */
function withoutFlashes(views: readonly View[], shortestSec: number): View[] {
  const calm = [...views];
  for (let limit = 1; limit < stepsIn(shortestSec); limit++) {
    const runs = runsOf(calm, isSameView);
    runs.forEach(({ from, to, value }) => {
      const [before, after] = [calm[from - 1], calm[to]];
      if (to - from > limit || (before && isSameView(before, value))) return;
      const neighbours = [before, after].filter((view) => view !== undefined);
      const heir =
        neighbours.find((view) => isVisible(view, from, to)) ??
        neighbours.find(({ actors }) => actors.length === 1);
      if (heir) calm.fill(heir, from, to);
    });
  }
  return calm;
}

/** Edits a scene: shows who talks, and both people in a quick exchange or in crosstalk, where `canSplit` allows. */
export function chooseViews(
  scene: Scene,
  talkers: readonly Actor[],
  bindings: ReadonlyMap<Voice, Binding>,
  pace: Pace,
  canSplit: (a: Actor, b: Actor) => boolean,
): View[] {
  const views = talkers.map((talker): View => ({ actors: [talker] }));
  for (const { from, to, value } of [
    ...crosstalk(scene, talkers, bindings, pace),
    ...quickExchanges(talkers),
  ]) {
    const until = Math.min(views.length, Math.max(to, from + stepsIn(SHORTEST_SPLIT_SEC)));
    const [a, b] = value.actors;
    if (canSplit(a!, b!) && isVisible(value, from, until)) views.fill(value, from, until);
  }
  const runs = runsOf(views, isSameView);
  runs.forEach(({ from, to, value }, index) => {
    const [before, after] = [runs[index - 1]?.value, runs[index + 1]?.value];
    const interrupts =
      before?.actors.length === 2 &&
      after &&
      isSameView(before, after) &&
      before.actors.includes(value.actors[0]!);
    if (interrupts && to - from < stepsIn(SPLIT_GAP_SEC) && isVisible(before, from, to))
      views.fill(before, from, to);
  });
  return withoutFlashes(views, pace.shortestShotSec);
}
