import { lumvex } from '../../../bridge/client.ts';
import type { MediaEntry } from '../../../shared/records/projectFile.ts';
import { basename } from '../../lib/format/basename.ts';
import { type AskStats, checkLocated, findMedia, findSiblings } from '../../lib/projects/findMedia.ts';
import { chooseAction } from '../shell/useConfirm.ts';

interface RefusedPick {
  path: string;
  reason: 'other-size' | 'unreadable';
}

const askStats: AskStats = (paths) => lumvex().mediaStat(paths);

const WHY: Readonly<Record<RefusedPick['reason'], string>> = {
  'other-size': "isn't the same size as the video this project used.",
  unreadable: "isn't the same video.",
};

/** Cameras number the files of each card anew: the name alone wouldn't tell which one is wanted. */
function folderHint({ id, name, path }: MediaEntry, media: readonly MediaEntry[]): string {
  const isNamesake = media.some((other) => other.id !== id && other.name === name);
  return isNamesake ? ` It was in “${path.slice(0, -basename(path).length - 1)}”.` : '';
}

function askFor({ name }: MediaEntry, missing: number, hint: string, refused: RefusedPick | null) {
  const isOne = missing === 1;
  const request =
    (isOne
      ? `Find “${name}” to open the project.`
      : `Find “${name}”. The others are looked for in the same folder.`) + hint;
  return chooseAction({
    title: isOne
      ? "1 video used by this project wasn't found"
      : `${missing} videos used by this project weren't found`,
    body: refused ? `“${basename(refused.path)}” ${WHY[refused.reason]} ${request}` : request,
    confirmLabel: 'Locate…',
    cancelLabel: 'Cancel',
    ...(refused?.reason === 'other-size' && { altLabel: 'Use it anyway' }),
  });
}

/** Asks until the user has named the video; null when they give up. */
async function locate(entry: MediaEntry, missing: number, hint: string): Promise<string | null> {
  let refused: RefusedPick | null = null;
  for (;;) {
    const answer = await askFor(entry, missing, hint, refused);
    if (answer === 'cancel') return null;
    if (answer === 'alt' && refused) return refused.path;
    refused = null;
    const path = await lumvex().projectLocate(entry.name);
    if (path === null) continue;
    const reason = await checkLocated(entry, path, askStats);
    if (reason === 'same') return path;
    refused = { path, reason };
  }
}

interface Relinked {
  /** Media id → where that video lies on this machine. */
  paths: Map<string, string>;
  /** The user had to look for some, which the file should know from now on. */
  isLocated: boolean;
}

/** Null when the user gave up looking. */
export async function relink(
  media: readonly MediaEntry[],
  relPaths: Record<string, string>,
): Promise<Relinked | null> {
  const found = await findMedia(media, relPaths, askStats);
  for (let isLocated = false; ; isLocated = true) {
    const [wanted, ...others] = media.filter(({ id }) => !found.has(id));
    if (!wanted) return { paths: found, isLocated };
    const path = await locate(wanted, others.length + 1, folderHint(wanted, media));
    if (path === null) return null;
    found.set(wanted.id, path);
    for (const [id, sibling] of await findSiblings(others, path, askStats)) found.set(id, sibling);
  }
}
