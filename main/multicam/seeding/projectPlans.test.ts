/*
 * Saves a shoot with its analysis in a project file, deletes the work folder, opens the project
 * again and checks who gets the plan back and for which cameras. `reopened` does the shared setup
 * and returns a mutable `desk`, through which a test changes the signed-in account, the dialog's
 * path and the busy state midway. The tests use real files in a scratch folder, since seeding
 * compares names and sizes on disk.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { expect, test } from 'vitest';
import { draftOf } from '../../../tests/drivers/records/projectDrafts.ts';
import { footageIn, saveShoot } from '../../../tests/drivers/records/savedShoot.ts';
import { scratchFolder } from '../../../tests/drivers/scratchFolder.ts';
import { createProjectFiles } from '../../projects/files/projectFiles.ts';
import { createSavedPlans } from '../plan/savedPlans.ts';
import { createRigFolders, planPathOf } from '../rigFolders.ts';

const ONE_FILE = [['a.mp4'], ['b.mp4']];
const SEVERAL = [['a.mp4'], ['b.mp4', 'c.mp4']];

const draftText = (rig: string[][]): string =>
  JSON.stringify({
    ...draftOf('multicam'),
    media: rig.flat().map((path) => ({ id: basename(path, '.mp4'), path, name: basename(path), hash: null })),
    multicam: {
      sectionVersion: 2,
      cameras: rig.map((files) => files.map((path) => basename(path, '.mp4'))),
      controls: {},
      mix: {},
    },
  });

/** A project that was saved with its analysis, and is opened after the work folder is gone. */
async function reopened(names: string[][], opener = 'ann') {
  const root = scratchFolder();
  // Read through closures at each call, so a later change to a field takes effect on the next
  // save, open or seed.
  const desk = { owner: 'ann', picks: join(root, 'Talk.tessary'), isBusy: false };
  const folders = createRigFolders(root);
  const files = createProjectFiles({
    ...{ appVersion: '1', documentsFolder: root, recent: { add() {}, forget() {} }, addRecentDocument() {} },
    multicam: { folders, planRunLive: () => desk.isBusy },
    owner: async () => desk.owner,
    dialogs: { save: async () => desk.picks, open: async () => [desk.picks] },
  });
  const rig = footageIn(join(root, 'here'), names);
  // `$&` is a replacement pattern of String.replace; the words survive only if the plan is put
  // into the project text through a function.
  const { folder } = saveShoot(rig, root, { words: [{ text: '$& paid', start: 1, end: 2 }] });
  let saved = await files.saveAs(null, 'multicam', draftText(rig));
  const handle = saved?.ok ? saved.handle : '';
  // On a busy machine the work folder may answer late; the page then writes again, too.
  while (saved?.ok && saved.partial) saved = (await files.write(handle, draftText(rig))) as typeof saved;
  // From here on the project file is the only place that has the plan.
  rmSync(folder, { recursive: true });
  desk.owner = opener;
  const opened = await files.open(null);
  if (!opened?.ok) throw new Error(JSON.stringify(opened));
  // Follows `desk.picks`, so after a Save As it reads the copy and not the first file.
  const storedPlan = () => JSON.parse(readFileSync(desk.picks, 'utf8')).multicam.plan;
  return {
    root,
    desk,
    folders,
    files,
    rig,
    opened,
    storedPlan,
    seed: (cameras: unknown) => files.seedAnalysis(opened.handle, cameras),
  };
}

test.each([[ONE_FILE], [SEVERAL]])(
  'the plan of %j travels in the project file to where its footage is now',
  async (names) => {
    const { root, folders, opened, seed, desk } = await reopened(names);
    // The plan stays with the handle in the main process and is cut from what the page receives.
    expect(opened.project.multicam).not.toHaveProperty('plan');
    const moved = footageIn(join(root, 'there'), names);
    desk.isBusy = true;
    expect(await seed(moved)).toBe('busy');
    desk.isBusy = false;
    // The second call finds the plan that the first one wrote, and leaves it alone.
    expect([await seed(moved), await seed(moved)]).toEqual(['seeded', 'kept']);
    expect(await createSavedPlans(folders).readAnalysis(moved)).toMatchObject({
      words: [{ text: '$& paid' }],
      sampled: true,
    });
    // One match for each file, 2 or 3 here: the drift must survive the rebuild for segments as
    // well as for single files.
    expect(readFileSync(planPathOf(folders.rigWorkdir(moved)), 'utf8').match(/"driftPpm":50/g)).toHaveLength(
      names.flat().length,
    );
  },
);

test.each([[ONE_FILE], [SEVERAL]])('the plan of %j is not given to other cameras', async (names) => {
  const { rig, seed } = await reopened(names);
  // In reverse order each camera would take over the offsets of another.
  expect(await seed(rig.toReversed())).toBe('mismatch');
  writeFileSync(rig[1]![0]!, 'another recording');
  // The overwritten file no longer has the size in its saved signature, hence "mismatch". One
  // camera fewer than the plan has is turned away earlier, with "none".
  expect([await seed(rig), await seed(rig.slice(1))]).toEqual(['mismatch', 'none']);
});

test('another account neither gets the plan nor saves it on', async () => {
  const { rig, files, opened, seed, storedPlan } = await reopened(ONE_FILE, 'bob');
  expect(await seed(rig)).toBe('none');
  // Neither the deleted work folder nor bob's handle has a plan to add, so the write drops the one
  // in the file.
  await files.write(opened.handle, draftText(rig));
  expect(storedPlan()).toBeUndefined();
});

test('a held plan stays through saving and Save As, until the cameras change', async () => {
  const { root, desk, rig, files, opened, storedPlan } = await reopened(SEVERAL);
  await files.write(opened.handle, draftText(rig));
  desk.picks = join(root, 'Copy.tessary');
  // The work folder is gone, so the copy can get its plan only from the handle that is already
  // open.
  const copy = await files.saveAs(null, 'multicam', draftText(rig));
  expect(storedPlan().shots).toHaveLength(2);
  // The second camera now has one file where the held plan has two, so `holdsRig` fails and the
  // plan is let go.
  await files.write(copy?.ok && copy.handle, draftText(rig.map((paths) => paths.slice(0, 1))));
  expect(storedPlan()).toBeUndefined();
});
