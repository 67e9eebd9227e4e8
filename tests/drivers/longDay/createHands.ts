/*
 * Carries out single actions on the app's window for a random session and records them. A caller
 * looks first, then uses a control by the name found in that look; `use` aims at it again and
 * passes the point to a gesture or drops files there. The last mode seen is shared: it stamps each
 * recorded action and decides which videos are dropped.
 */
import { basename } from 'node:path';
import type { TestApp } from '../app.ts';
import { dropFilesAt } from '../window/dropFiles.ts';
import { pressKeys } from '../window/editorWindow.ts';
import { chooseVideos } from './chooseFiles.ts';
import type { DayFiles } from './dayFiles.ts';
import type { Dice } from './dice.ts';
import { createGestures } from './gestures.ts';
import { aimAt, type Gesture, type Mode, type Survey, surveyPage } from './surveyPage.ts';

export interface Action {
  mode: Mode;
  kind: Gesture | 'key' | 'wheel' | 'resize';
  control: string;
  detail: string;
}

const SIZES = [
  { width: 1040, height: 680 },
  { width: 1280, height: 800 },
  { width: 1600, height: 900 },
];

/** Looks at the window and acts on it, and keeps a list of all that was done. */
export function createHands(
  { page }: TestApp,
  files: DayFiles,
  dice: Dice,
  onNonsense: (text: string) => void,
) {
  const gestures = createGestures(page, dice);
  const actions: Action[] = [];
  const messages = new Set<string>();
  let mode: Mode = 'Clips';

  // Called once the action has gone through, so one that throws isn't in the list.
  const note = (kind: Action['kind'], control: string, detail: string) =>
    void actions.push({ mode, kind, control, detail });

  return {
    actions: actions as readonly Action[],
    /** Every toast, alert and question that was seen. */
    messages: messages as ReadonlySet<string>,
    /** The one that showed last. */
    mode: (): Mode => mode,

    // Fails on a blank window. A survey without a mode keeps the one seen before.
    async look(): Promise<Survey> {
      const survey = await surveyPage(page);
      if (survey.screen === 'blank') throw new Error('The window has gone blank.');
      mode = survey.mode ?? mode;
      if (survey.nonsense) onNonsense(survey.nonsense);
      for (const message of survey.messages) messages.add(message);
      return survey;
    },

    /** Acts on a control of the last look; false when it can't be reached. */
    async use(name: string, gesture: Gesture | 'wheel' = 'click'): Promise<boolean> {
      // The rolls are drawn before it is known whether the control can be reached, so a miss uses
      // up three as well.
      const point = await aimAt(page, name, [dice.roll(), dice.roll(), dice.roll()]);
      if (!point) return false;
      // Handled here because it needs files; the other gestures need just the point, and return
      // the detail to record.
      if (gesture === 'drop') {
        const paths = chooseVideos(files, dice, mode);
        await dropFilesAt(page, point, paths);
        note(gesture, name, paths.map((path) => basename(path)).join(', '));
      } else note(gesture, name, await gestures[gesture](point));
      return true;
    },

    async press(chord: string): Promise<void> {
      await pressKeys(page, chord);
      note('key', '', chord);
    },

    pressAnyKey: async () => note('key', '', await gestures.key()),

    async resize(): Promise<void> {
      // May pick the size the window already has; it is recorded all the same.
      const size = dice.oneOf(SIZES);
      await page.setViewport(size);
      note('resize', '', `${size.width}×${size.height}`);
    },
  };
}

export type Hands = ReturnType<typeof createHands>;
