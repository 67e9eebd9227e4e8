/*
 * Decides by dice which files go into the app in a long random session. `answerDialogs` listens
 * for dialogs and prepares an answer from the dialog's kind and filter, or from the current mode
 * for videos and file names. `chooseVideos` also stands alone, for files that are dropped on the
 * window.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Dialog, TestDialogs } from '../desk.ts';
import type { DayFiles } from './dayFiles.ts';
import type { Dice } from './dice.ts';
import type { Mode } from './surveyPage.ts';

/** Mostly what the mode is made for, now and then something else. */
export function chooseVideos(files: DayFiles, dice: Dice, mode: Mode): string[] {
  if (dice.chance(0.15)) return [dice.oneOf(files.awkward)];
  // Reached in 85 of 100 cases, so such a pair comes up in about 7 of 100.
  if (dice.chance(0.08)) return [dice.oneOf(files.talks), dice.oneOf(files.awkward)];
  if (mode === 'Clips') return [dice.oneOf(files.recordings)];
  if (mode === 'Multi-cam') return dice.chance(0.8) ? files.cameras.slice(0, 3) : [dice.oneOf(files.cameras)];
  return mode === 'Folder' && dice.chance(0.6) ? [files.batchFolder] : [dice.oneOf(files.talks)];
}

/** Answers each file dialog as it appears; one in ten is cancelled. */
export function answerDialogs(dialogs: TestDialogs, files: DayFiles, dice: Dice, mode: () => Mode): void {
  const mostlyFirst = (paths: string[]) => [paths[dice.chance(0.8) ? 0 : 1]!];

  function toOpen({ options }: Dialog & { kind: 'open' }): string[] {
    if (options.folder) return [dice.chance(0.7) ? files.batchFolder : files.savedFolder];
    const kind = options.filters?.[0]?.name;
    if (kind === 'Image') return mostlyFirst(files.pictures);
    if (kind === 'Audio') return mostlyFirst(files.sounds);
    if (kind === 'Font') return mostlyFirst(files.fonts);
    if (kind === 'Video') {
      // Paths without an extension, such as a folder's, are left out here. If none remains, the
      // dialog is cancelled.
      const videos = chooseVideos(files, dice, mode()).filter((path) => /\.\w+$/.test(path));
      return options.multiple ? videos : videos.slice(0, 1);
    }
    // Read anew each time, so projects saved earlier in the session can be opened.
    const projects = readdirSync(files.savedFolder).filter((name) => name.endsWith('.tessary'));
    return [dice.oneOf([files.brokenProject, ...projects.map((name) => join(files.savedFolder, name))])];
  }

  dialogs.onAppear((dialog) => {
    // Message boxes are left for others to answer.
    if (dialog.kind === 'message' || dice.chance(0.1)) return;
    if (dialog.kind === 'open') dialogs.open(...toOpen(dialog));
    else {
      const extension = dialog.options.filters?.[0]?.extensions[0];
      // Few numbers for each mode, so names recur and a save can meet an existing file.
      dialogs.save(join(files.savedFolder, `${mode()} ${dice.between(1, 3)}.${extension}`));
    }
  });
}
