import type { ExportWindow } from '../window/exportWindow.ts';
import { answerDialogs } from './chooseFiles.ts';
import { createHands } from './createHands.ts';
import { createWays } from './createWays.ts';
import type { DayFiles } from './dayFiles.ts';
import { createDice } from './dice.ts';
import { type Control, type Gesture, MODES, type Survey } from './surveyPage.ts';
import { waitWhile } from './waitWhile.ts';

/** So many actions in one mode, before the next one's turn. */
const STAY = 125;
const GO = 'main button: go';
const CANCEL = /^(Cancel|Stop)\b/;
const FOLDED_COLUMN = /^Show (Transcript|Videos|Clips|Cameras|.*style)$/i;
/** What leaves the mode or throws its work away. As likely as the rest, it would keep the walk at the surface. */
const SETBACK =
  /^(Clips|Edit|Multi-cam Beta|Folder|One clip)$|^(New Project|Start over|Change video|Remove|Clear|Replace|Cancel|Stop|Hide|Resize|Drop|Add (clips|videos|files|a camera))/;
/** Also what a control isn't made for. */
const ANY_GESTURE = ['wheel', 'wheel', 'wheel', 'double click', 'right click', 'drag', 'drop'] as const;

/** Somebody who uses the window at random, but keeps coming back to work: loads files, starts runs, awaits or stops them. */
export function createWalker(
  desk: ExportWindow,
  files: DayFiles,
  seed: number,
  onNonsense: (text: string) => void,
) {
  const dice = createDice(seed);
  const hands = createHands(desk.app(), files, dice, onNonsense);
  const { actions, look, use, press } = hands;
  const { isRunning, headFor, startNewProject, clearTheDesk } = createWays(desk, hands);
  // Dice of their own: a dialog appears whenever the host comes to it.
  answerDialogs(desk.app().dialogs, files, createDice(seed + 1), hands.mode);

  const tries = new Map<string, number>();
  let jobsSeen = 0;
  /** The action from which on a run is to be stopped. */
  let cancelAt = Infinity;

  /** Most of these two modes can be reached only after an analysis. */
  const needsAnalysis = () => hands.mode() === 'Clips' || hands.mode() === 'Multi-cam';
  const offersRun = ({ controls }: Survey) => controls.some(({ name }) => name === GO);

  /** Of new runs, some are awaited, some are stopped soon, and the rest go on beside whatever comes. */
  async function attendToRuns({ controls }: Survey): Promise<boolean> {
    const jobs = desk.ledger().length;
    if (jobs > jobsSeen) {
      jobsSeen = jobs;
      const fate = dice.roll();
      if (fate < 0.4) cancelAt = actions.length + dice.between(0, 12);
      else if (fate < (hands.mode() === 'Multi-cam' ? 0.7 : 0.45)) {
        await waitWhile(isRunning, 90_000);
        return true;
      }
    }
    if (actions.length < cancelAt) return false;
    const cancel = controls.find(({ name }) => CANCEL.test(name));
    if (cancel || !isRunning()) cancelAt = Infinity;
    return !!cancel && use(cancel.name);
  }

  /** A recording or a rig is mostly analysed at once, before other files spoil it. */
  async function loadWork(tile: string): Promise<void> {
    if (!(await use(tile, 'drop'))) return;
    await waitWhile(async () => !offersRun(await look()), 3000);
    if (!needsAnalysis() || dice.chance(0.2) || !(await use(GO))) return;
    await waitWhile(() => desk.ledger().length === jobsSeen, 5000);
    if (dice.chance(0.75)) await waitWhile(isRunning, 90_000);
  }

  /** Now and then does what gets the work on; false when it leaves this step to chance. */
  async function getOnWithWork(survey: Survey): Promise<boolean> {
    const { isEmpty, isListening, controls } = survey;
    const tile = isEmpty && controls.find(({ gestures }) => gestures.includes('drop'));
    const folded = controls.find(({ name }) => FOLDED_COLUMN.test(name));
    const isUseless = survey.isUnreadable || (hands.mode() === 'Multi-cam' && !isEmpty && !offersRun(survey));
    if (tile && dice.chance(0.5)) await loadWork(tile.name);
    else if (folded && dice.chance(0.1)) await use(folded.name);
    else if (isListening && dice.chance(0.05))
      await waitWhile(async () => (await look()).isListening, 20_000);
    else if (isRunning()) return false;
    else if (isUseless && dice.chance(0.04)) await startNewProject();
    else if (offersRun(survey) && dice.chance(needsAnalysis() ? 0.015 : 0.008)) await use(GO);
    else return false;
    return true;
  }

  /** Controls that were seldom tried come first, and those that take several gestures. */
  const weightOf = ({ name, gestures }: Control): number =>
    (name === GO || SETBACK.test(name) ? 0.15 : gestures.length > 1 ? 3 : 1) /
    Math.sqrt(1 + (tries.get(name) ?? 0));

  async function actAtRandom({ controls, layer }: Survey): Promise<unknown> {
    const roll = dice.roll();
    if (roll < (layer ? 0.15 : 0.24)) return hands.pressAnyKey();
    if (roll > 0.998) return hands.resize();
    if (roll > 0.99) return press(dice.oneOf(['Control+o', 'Control+s', 'Control+Shift+s']));
    const control = dice.weighted(controls, weightOf);
    if (!control) return press('Escape');
    tries.set(control.name, (tries.get(control.name) ?? 0) + 1);
    return use(control.name, dice.oneOf<Gesture | 'wheel'>(roll > 0.92 ? ANY_GESTURE : control.gestures));
  }

  async function step(): Promise<unknown> {
    const survey = await look();
    const { layer, isCovered } = survey;
    const wanted = MODES[(seed + Math.floor(actions.length / STAY)) % MODES.length]!;
    const isAstray = survey.mode !== wanted;
    if ((isAstray || isCovered) && dice.chance(0.25) && (await headFor(wanted, survey))) return;
    if (await attendToRuns(survey)) return;
    if (layer === 'dialog' && dice.chance(0.2)) return offersRun(survey) ? use(GO) : headFor(wanted, survey);
    if (!layer && !isAstray && (await getOnWithWork(survey))) return;
    return actAtRandom(survey);
  }

  return {
    actions,
    messages: hands.messages,
    clearTheDesk,
    async walkUntil(count: number): Promise<void> {
      for (let misses = 0; actions.length < count; ) {
        const before = actions.length;
        await step();
        misses = actions.length > before ? 0 : misses + 1;
        if (misses > 200) throw new Error('No control can be reached.');
      }
    },
  };
}
