import { MOST_NAME_BYTES, withinBytes } from '../general/withinBytes.ts';
import type { RenderJob } from '../records/renderJob.ts';

export type Destination = Pick<RenderJob, 'input' | 'outputDir' | 'outputPath'>;

const nameFrom = (path: string, windows: boolean): number =>
  Math.max(path.lastIndexOf('/'), windows ? path.lastIndexOf('\\') : -1) + 1;

/** Leaves room for what is added to a video's name: a number, or another ending while it is written. */
const MOST_STEM_BYTES = 230;

/** The name of an exported video. */
export const videoName = (stem: string): string => `${withinBytes(stem, MOST_STEM_BYTES)}.mp4`;

/** Where a render writes its video. */
export function renderDestination({ input, outputDir, outputPath }: Destination, windows: boolean): string {
  if (outputPath) return outputPath;
  const name = input.slice(nameFrom(input, windows));
  const dot = name.lastIndexOf('.');
  const stem = dot > 0 && dot < name.length - 1 ? name.slice(0, dot) : name;
  const folder = outputDir.replace(windows ? /[\\/]+$/ : /\/+$/, '');
  return `${folder}${windows ? '\\' : '/'}${videoName(stem)}`;
}

/** The name under which the engine writes while it renders: "<name>.part.<ext>", cut where the disk would refuse it. */
export function partPathFor(destination: string, windows: boolean): string {
  const folderEnd = nameFrom(destination, windows);
  const name = destination.slice(folderEnd);
  const dot = name.lastIndexOf('.');
  const hasStem = dot > 0 && /[^.]/.test(name.slice(0, dot));
  const [stem, ending] = hasStem ? [name.slice(0, dot), `.part${name.slice(dot)}`] : [name, '.part'];
  return destination.slice(0, folderEnd) + withinBytes(stem, MOST_NAME_BYTES - ending.length) + ending;
}
