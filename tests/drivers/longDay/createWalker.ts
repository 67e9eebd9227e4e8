import { setTimeout as pause } from 'node:timers/promises';
import { dropFilesAt } from '../window/dropFiles.ts';
import { pressKeys } from '../window/editorWindow.ts';
import type { ExportWindow } from '../window/exportWindow.ts';
import { answerDialogs, chooseVideos } from './chooseFiles.ts';
import type { DayFiles } from './dayFiles.ts';
import { createDice } from './dice.ts';
import { createGestures } from './gestures.ts';
import {
  aimAt,
  type Control,
  type Gesture,
  MODES,
  type Mode,
  type Survey,
  surveyPage,
} from './surveyPage.ts';
import { waitWhile } from './waitWhile.ts';

export interface Action {
  mode: Mode;
  kind: Gesture | 'key' | 'wheel' | 'resize';
  control: string;
  detail: string;
}

/** So many actions in one mode, before the next one's turn. */
const STAY = 125;
const GO = 'main button: go';
const CANCEL = /^(Cancel|Stop)\b/;
/** What leaves the mode or throws its work away. As likely as the rest, it would keep the walk at the surface. */
const SETBACK =
  /^(Clips|Edit|Multi-cam Beta|Folder|One clip|Sign out|New Project|Start over|Open another|Remove|Clear|Replace|Account|Buy|Join|Cancel|Stop|Hide|Resize|Drop|Add clips)|tokens/;
const SIZES = [
  { width: 1040, height: 680 },
  { width: 1280, height: 800 },
  { width: 1600, height: 900 },
];

/** Somebody who uses the window at random, but keeps coming back to work: loads files, starts runs, awaits or stops them. */
export function createWalker(
  desk: ExportWindow,
  files: DayFiles,
  seed: number,
  report: (fault: string) => void,
) {
  const { page, dialogs } = desk.app();
  const dice = createDice(seed);
  const gestures = createGestures(page, dice);
  const actions: Action[] = [];
  const uses = new Map<string, number>();
  const messages = new Set<string>();
  let mode: Mode = 'Clips';
  let jobsSeen = 0;
  /** The action at which a run is stopped. */
  let cancelAt = Infinity;
  // Dice of their own: a dialog appears whenever the host comes to it.
  answerDialogs(dialogs, files, createDice(seed + 1), () => mode);

  const note = (kind: Action['kind'], control: string, detail = '') =>
    void actions.push({ mode, kind, control, detail });

  async function press(chord: string): Promise<void> {
    await pressKeys(page, chord);
    note('key', '', chord);
  }

  /** False when the control can't be reached. */
  async function use(name: string, gesture: Gesture | 'wheel' = 'click'): Promise<boolean> {
    uses.set(name, (uses.get(name) ?? 0) + 1);
    const point = await aimAt(page, name, [dice.roll(), dice.roll(), dice.roll()]);
    if (!point) return false;
    if (gesture === 'drop') {
      const paths = chooseVideos(files, dice, mode);
      await dropFilesAt(page, point, paths);
      note(gesture, name, paths.map((path) => path.split('/').at(-1)).join(', '));
    } else note(gesture, name, await gestures[gesture](point));
    return true;
  }

  async function signIn(): Promise<void> {
    if (await page.evaluate(() => !document.querySelector('[autocomplete=current-password]'))) {
      await use('Have an account? Sign in');
      return;
    }
    await use('Cancel Google sign-in');
    for (const [field, text] of [
      ['you@example.com', desk.person.email],
      ['••••••••', desk.person.password],
    ] as const) {
      const point = await aimAt(page, field, []);
      if (point) await page.mouse.click(point.x, point.y);
      await pressKeys(page, 'Control+a');
      await page.keyboard.sendCharacter(text);
    }
    await press('Enter');
    await page.waitForFunction(() => !document.querySelector('[type=submit]:disabled'));
  }

  /** One step on the way to a mode's editor; false when it shows. */
  async function headFor(wanted: Mode, { screen, layer, mode: shown }: Survey): Promise<boolean> {
    if (screen === 'sign-in') await signIn();
    else if (layer) await ((await use('Close')) || press('Escape'));
    else if (screen === 'other') await use('Back to editor');
    else if (shown === wanted) return false;
    else if (wanted === 'Clips' || wanted === 'Multi-cam') await use(wanted.replace('-cam', '-cam Beta'));
    else if (shown === 'Clips' || shown === 'Multi-cam') await use('Edit');
    else
      for (const name of [
        wanted === 'Edit' ? 'One clip' : 'Folder',
        'Videos',
        'Show Videos',
        'Show Transcript',
      ])
        if (await use(name)) break;
    return true;
  }

  const isRunning = () => desk.ledger().some((job) => job.endsWith('active'));

  /** Of new runs, some are awaited, some are stopped soon, and the rest go on beside whatever comes. */
  async function attendToRuns({ controls }: Survey): Promise<boolean> {
    const jobs = desk.ledger().length;
    if (jobs > jobsSeen) {
      jobsSeen = jobs;
      const fate = dice.roll();
      if (fate < 0.3) cancelAt = actions.length + dice.between(0, 12);
      // What follows a search or an analysis can be reached only when it is through.
      else if (fate < (mode === 'Clips' || mode === 'Multi-cam' ? 0.9 : 0.35)) {
        await waitWhile(isRunning, 60_000);
        return true;
      }
    }
    if (actions.length < cancelAt) return false;
    if (!isRunning()) cancelAt = Infinity;
    const cancel = controls.find(({ name }) => CANCEL.test(name));
    if (!cancel) return false;
    cancelAt = Infinity;
    return use(cancel.name);
  }

  /** Controls that were seldom used come first. */
  const weightOf = ({ name, gestures }: Control): number =>
    (name === GO ? 0.3 : SETBACK.test(name) ? 0.15 : gestures.length > 1 ? 3 : 1) /
    Math.sqrt(1 + (uses.get(name) ?? 0));

  async function actAtRandom({ controls, layer }: Survey): Promise<unknown> {
    const roll = dice.roll();
    if (roll < (layer ? 0.15 : 0.24)) return note('key', '', await gestures.key());
    if (roll > 0.998) {
      const size = dice.oneOf(SIZES);
      await page.setViewport(size);
      return note('resize', '', `${size.width}×${size.height}`);
    }
    if (roll > 0.99) return press(dice.oneOf(['Control+o', 'Control+s', 'Control+Shift+s']));
    const control = dice.weighted(controls, weightOf);
    if (!control) return press('Escape');
    const anyGesture = ['wheel', 'wheel', 'wheel', 'double click', 'right click', 'drag', 'drop'] as const;
    return use(control.name, dice.oneOf<Gesture | 'wheel'>(roll > 0.92 ? anyGesture : control.gestures));
  }

  async function look(): Promise<Survey> {
    const survey = await surveyPage(page);
    if (survey.screen === 'blank') throw new Error('The window has gone blank.');
    mode = survey.mode ?? mode;
    if (survey.nonsense) report(`the window shows: ${survey.nonsense}`);
    for (const message of survey.messages) messages.add(message);
    return survey;
  }

  async function startNewProject(): Promise<void> {
    await press('Control+n');
    await waitWhile(() => look().then(({ layer, isEmpty }) => !layer && !isEmpty), 2000);
    if (await use('Discard')) await waitWhile(async () => !(await look()).isEmpty, 2000);
  }

  async function step(): Promise<unknown> {
    const survey = await look();
    const { screen, layer, isEmpty, controls } = survey;
    const wanted = MODES[(seed + Math.floor(actions.length / STAY)) % MODES.length]!;
    const isAstray = screen !== 'editor' || mode !== wanted;
    if (isAstray && dice.chance(0.3) && (await headFor(wanted, survey))) return;
    if (await attendToRuns(survey)) return;
    const offersRun = controls.some(({ name }) => name === GO);
    if (layer === 'dialog' && dice.chance(0.2)) return offersRun ? use(GO) : headFor(wanted, survey);
    if (!layer && !isAstray) {
      if (survey.isListening && dice.chance(0.05))
        await waitWhile(async () => (await look()).isListening, 20_000);
      const tile = controls.find(({ gestures }) => gestures.includes('drop'));
      if (isEmpty && tile && dice.chance(0.5)) return (await use(tile.name, 'drop')) && pause(300);
      // Cameras that can't be analysed offer little to do.
      const isStuck = mode === 'Multi-cam' && !offersRun && !isEmpty && !isRunning();
      if (isStuck && dice.chance(0.04)) return startNewProject();
      const folded = controls.find(({ name }) =>
        /^Show (Transcript|Videos|Clips|Cameras|.*style)$/i.test(name),
      );
      if (folded && dice.chance(0.1)) return use(folded.name);
      if (offersRun && !isRunning() && dice.chance(mode === 'Multi-cam' || mode === 'Clips' ? 0.05 : 0.008))
        return use(GO);
    }
    return actAtRandom(survey);
  }

  async function goTo(wanted: Mode): Promise<void> {
    for (let steps = 0; await headFor(wanted, await look()); steps++) {
      if (steps > 50) throw new Error(`There is no way back to ${wanted}.`);
      await pause(50);
    }
  }

  return {
    actions: actions as readonly Action[],
    messages: messages as ReadonlySet<string>,
    async walkUntil(count: number): Promise<void> {
      for (let misses = 0; actions.length < count; ) {
        const before = actions.length;
        await step();
        misses = actions.length > before ? 0 : misses + 1;
        if (misses > 200) throw new Error('No control can be reached.');
      }
    },
    /** Lets the runs end and starts a new project in every mode: memory can be compared only between like screens. */
    async clearTheDesk(): Promise<void> {
      for (const wanted of MODES.toReversed()) {
        for (let tries = 0; ; tries++) {
          await goTo(wanted);
          if ((await look()).isEmpty) break;
          if (tries > 20) throw new Error(`A new project doesn't empty ${wanted}.`);
          await waitWhile(isRunning, 300_000);
          await startNewProject();
        }
      }
      await page.evaluate(() => window.surveyed?.clear());
    },
  };
}
