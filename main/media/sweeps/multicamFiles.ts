import { basename } from 'node:path';
import { ANALYSIS_FILE } from '../../../shared/multicam/workFiles.ts';
import { filesIn, foldersIn } from './cacheFolders.ts';
import type { CachedFile } from './filesToEvict.ts';

/** A folder that holds one of these holds the user's work and is never deleted whole. */
export const MULTICAM_PROTECTED: ReadonlySet<string> = new Set(['master.mp4', ANALYSIS_FILE]);

const DISPOSABLE = /(\.proxy\.mp4|\.part\.mp4|^chunk_\d+\.mp3)$/;
const STRAY_MULTICAM_FILE = /(\.part\.mp4|^job\.json|^words\.json)$/;

export const isStrayName = (name: string): boolean => STRAY_MULTICAM_FILE.test(name);

export const isStitchedProxy = ({ path }: CachedFile): boolean => /^cam\d+\.proxy\.mp4$/.test(basename(path));

/** What can be made again of a work folder that holds the user's work. */
export async function disposableFiles(workdir: string): Promise<CachedFile[]> {
  const folders = await foldersIn(workdir);
  const scratch = folders.filter((folder) => ['master_chunks', 'master_parts'].includes(basename(folder)));
  const pieces = [...scratch, ...(await Promise.all(scratch.map(foldersIn))).flat()];
  const loose = (await filesIn(workdir)).filter(({ path }) => DISPOSABLE.test(basename(path)));
  return [...loose, ...(await Promise.all(pieces.map(filesIn))).flat()];
}
