import { pressKeys } from '../window/editorWindow.ts';
import type { ExportWindow } from '../window/exportWindow.ts';
import { MULTICAM } from '../window/mixerWindow.ts';
import type { Hands } from './createHands.ts';
import { aimAt, MODES, type Mode, type Survey } from './surveyPage.ts';
import { waitWhile } from './waitWhile.ts';

/** The switch between one clip and a folder may lie behind another tab, in a folded column. */
const TO_THE_SWITCH = ['Videos', 'Show Videos', 'Show Transcript'];

/** The ways back to work from wherever chance has led. */
export function createWays(desk: ExportWindow, { look, use, press }: Hands) {
  const { page } = desk.app();
  const isRunning = () => desk.ledger().some((job) => job.endsWith('active'));

  async function clickFirstOf(...names: string[]): Promise<boolean> {
    for (const name of names) if (await use(name)) return true;
    return false;
  }

  async function signIn(): Promise<void> {
    if (await clickFirstOf('Cancel Google sign-in', 'Have an account? Sign in')) return;
    for (const [placeholder, text] of [
      ['you@example.com', desk.person.email],
      ['••••••••', desk.person.password],
    ] as const) {
      const point = await aimAt(page, placeholder, []);
      if (point) await page.mouse.click(point.x, point.y);
      await pressKeys(page, 'Control+a');
      await page.keyboard.sendCharacter(text);
    }
    await press('Enter');
    await waitWhile(async () => (await look()).screen === 'sign-in', 10_000);
  }

  /** One step on the way to a mode's editor; false when it shows. */
  async function headFor(wanted: Mode, { screen, layer, isCovered, mode }: Survey): Promise<boolean> {
    if (screen === 'sign-in') await signIn();
    else if (layer) await ((await use('Close')) || press('Escape'));
    else if (isCovered && (await use('Close'))) return true;
    else if (screen === 'other') await ((await use('Back to editor')) || press('Escape'));
    else if (mode === wanted) return false;
    else if (wanted === 'Clips') await use('Clips');
    else if (wanted === 'Multi-cam') await use(MULTICAM);
    else if (mode === 'Clips' || mode === 'Multi-cam') await use('Edit');
    else await clickFirstOf(wanted === 'Edit' ? 'One clip' : 'Folder', ...TO_THE_SWITCH);
    return true;
  }

  async function startNewProject(): Promise<void> {
    await press('Control+n');
    await waitWhile(() => look().then(({ layer, isEmpty }) => !layer && !isEmpty), 2000);
    if (await use('Discard')) await waitWhile(async () => !(await look()).isEmpty, 2000);
  }

  /** Lets the runs end and starts a new project in every mode: memory can be compared only between like screens. */
  async function clearTheDesk(): Promise<void> {
    for (const wanted of MODES.toReversed()) {
      for (let steps = 0; ; steps++) {
        if (steps > 50) throw new Error(`There is no way to an empty ${wanted}.`);
        await waitWhile(isRunning, 300_000);
        const survey = await look();
        if (await headFor(wanted, survey)) continue;
        if (survey.isEmpty) break;
        await startNewProject();
      }
    }
    // A folded column has none of its elements.
    await use('Show Style');
    await page.evaluate(() => window.surveyed?.clear());
    // The browser holds on to what was right-clicked last, and with it to a whole screen that is long gone.
    await page.mouse.click(4, 4, { button: 'right' });
  }

  return { isRunning, headFor, startNewProject, clearTheDesk };
}
