import { stem } from '../exports/outputPaths.ts';
import type { BulkClip } from './bulkClip.ts';

type Row = Pick<BulkClip, 'path' | 'outputPath'>;

/** Most disks take "A.mp4" and "a.mp4" for one file. */
const fileKey = (path: string): string => path.toLowerCase();

/** Gives each new row a destination that is neither another row's nor a video of the list: "a.mp4", "a (2).mp4". */
export function withFreePaths<R extends Row>(added: readonly R[], others: readonly Row[]): R[] {
  const sources = [...others, ...added].map(({ path }) => path);
  const taken = new Set([...sources, ...others.map(({ outputPath }) => outputPath)].map(fileKey));
  return added.map((row) => {
    let outputPath = row.outputPath;
    for (let n = 2; taken.has(fileKey(outputPath)); n++) outputPath = `${stem(row.outputPath)} (${n}).mp4`;
    taken.add(fileKey(outputPath));
    return outputPath === row.outputPath ? row : { ...row, outputPath };
  });
}
