import { constants, type Stats } from 'node:fs';
import { copyFile, readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { PROJECT_EXT } from '../../../shared/records/projectFile.ts';
import { sha256 } from '../../paths/sha256.ts';

/** What a project file held when this host last read or wrote it. */
export interface FileStamp {
  size: number;
  mtimeMs: number;
  digest: string;
}

export const stampOf = ({ size, mtimeMs }: Stats, content: string | Uint8Array): FileStamp => ({
  ...{ size, mtimeMs },
  digest: sha256(content),
});

/**
 * Another computer, or a synced folder, may have put a newer version in the project's place. It is kept beside the
 * project before that is written. Answers its name, or null when nothing came. Fails rather than lose it.
 */
export async function keepOtherVersion(path: string, known: FileStamp): Promise<string | null> {
  const now = await stat(path);
  if (now.size === known.size && now.mtimeMs === known.mtimeMs) return null;
  // A synced folder also writes the very same file anew.
  if (sha256(await readFile(path)) === known.digest) return null;
  const stem = path.slice(0, -PROJECT_EXT.length - 1);
  for (let n = 2; ; n++) {
    const aside = `${stem} (${n}).${PROJECT_EXT}`;
    try {
      await copyFile(path, aside, constants.COPYFILE_EXCL);
      return basename(aside);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
  }
}
