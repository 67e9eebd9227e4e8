/*
 * Answers the page's requests for picking files and folders, and for reading an image as a data
 * URL. Each dialog opens over the live window of the asker. A cancelled single choice gives null,
 * except for the save path, which gives an empty text. Chosen folders are listed one level deep,
 * filtered by extension and sorted, so the page gets full paths in a steady order.
 */
import { type Stats, statSync } from 'node:fs';
import { join } from 'node:path';
import type { DesktopWindow } from '../../desktop/types.ts';
import { isStrArr } from '../../shared/general/typeGuards.ts';
import { hasAudioExt, hasImageExt, hasMediaExt } from '../../shared/media/extensions.ts';
import { imageDataUrl } from '../media/imageDataUrl.ts';
import { AUDIO_DIALOG_FILTERS, IMAGE_DIALOG_FILTERS, VIDEO_DIALOG_FILTERS } from '../paths/dialogFilters.ts';
import { isSafeLocalInput } from '../paths/guards.ts';
import { listOrNone } from '../paths/listOrNone.ts';
import { liveWindow } from '../start/liveWindow.ts';
import type { RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

/** A broken link is skipped, so that it doesn't fail the listing of the whole folder. */
const statOrNone = (path: string): Stats | null => {
  try {
    return statSync(path);
  } catch {
    return null;
  }
};

/**
 * Skips hidden names, and folders that merely carry a media extension. The names are filtered
 * first, so that only likely files are looked up on the disk.
 */
const videosIn = (folder: string): string[] =>
  listOrNone(folder)
    .filter((name) => !name.startsWith('.') && hasMediaExt(name))
    .map((name) => join(folder, name))
    .filter((path) => statOrNone(path)?.isFile())
    .sort();

export function dialogRequests({
  app,
  media,
  outputRoots,
}: Pick<HostServices, 'app' | 'media' | 'outputRoots'>) {
  const { dialogs } = app;
  const pickFolder = async (owner: DesktopWindow): Promise<string | null> =>
    (await dialogs.open(liveWindow(owner), { folder: true }))[0] ?? null;

  return {
    pickVideos: ({ window }) =>
      dialogs.open(liveWindow(window), { filters: VIDEO_DIALOG_FILTERS, multiple: true }),
    async pickVideo({ window }) {
      return (await dialogs.open(liveWindow(window), { filters: VIDEO_DIALOG_FILTERS }))[0] ?? null;
    },
    async pickAudio({ window }) {
      return (await dialogs.open(liveWindow(window), { filters: AUDIO_DIALOG_FILTERS }))[0] ?? null;
    },
    async pickImage({ window }) {
      const [path] = await dialogs.open(liveWindow(window), { filters: IMAGE_DIALOG_FILTERS });
      return path === undefined ? null : { path, dataUrl: await imageDataUrl(path) };
    },
    async imageDataUrl(_, path) {
      // The path comes from the page and not from a dialog, so it is checked before anything is
      // read; a failed read gives null as well.
      if (!isSafeLocalInput(path) || !hasImageExt(path)) return null;
      return media.readMedia(path, () => imageDataUrl(path)).catch(() => null);
    },
    async pickSavePath({ window }, defaultPath) {
      const chosen = await dialogs.save(liveWindow(window), {
        ...(typeof defaultPath === 'string' && defaultPath ? { defaultPath } : {}),
        filters: [{ name: 'Video', extensions: ['mp4'] }],
      });
      if (!chosen) return '';
      // Remembered only once the user has chosen it; a cancelled dialog leaves the output roots as
      // they were.
      outputRoots.remember(chosen);
      return chosen;
    },
    async pickVideoFolder({ window }, dropped) {
      // A list of dropped paths is worked through without a dialog; for anything else the user is
      // asked for a folder.
      if (isStrArr(dropped)) {
        // The drive is asked first, because statSync blocks the whole process until the drive
        // answers.
        const isFolder = async (path: string) =>
          (await media.driveAnswers(path)) && statOrNone(path)?.isDirectory();
        // A dropped folder is replaced by its videos, and any other path passes as it is. Dropping
        // a folder with two videos and then one file gives three paths in that order.
        const found = dropped.map(async (path) => ((await isFolder(path)) ? videosIn(path) : [path]));
        return (await Promise.all(found)).flat();
      }
      const folder = await pickFolder(window);
      // Null means that no folder was chosen, while a folder without videos gives an empty list.
      return folder === null ? null : videosIn(folder);
    },
    async pickMusicFolder({ window }) {
      const folder = await pickFolder(window);
      if (folder === null) return null;
      // The name must hold a dot, so an entry called just mp3 isn't taken for a track.
      const names = listOrNone(folder).filter((name) => name.includes('.') && hasAudioExt(name));
      return { folder, tracks: names.sort().map((name) => join(folder, name)) };
    },
  } satisfies Partial<RequestHandlers>;
}
