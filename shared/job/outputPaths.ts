import type { RenderJob } from '../records/renderJob.ts';

export type Destination = Pick<RenderJob, 'input' | 'outputDir' | 'outputPath'>;

const nameFrom = (path: string, windows: boolean): number =>
  Math.max(path.lastIndexOf('/'), windows ? path.lastIndexOf('\\') : -1) + 1;

/** Where a render writes its video. */
export function renderDestination({ input, outputDir, outputPath }: Destination, windows: boolean): string {
  if (outputPath) return outputPath;
  const name = input.slice(nameFrom(input, windows));
  const dot = name.lastIndexOf('.');
  const stem = dot > 0 && dot < name.length - 1 ? name.slice(0, dot) : name;
  const folder = outputDir.replace(windows ? /[\\/]+$/ : /\/+$/, '');
  return `${folder}${windows ? '\\' : '/'}${stem}.mp4`;
}

/** The name under which the engine writes while it renders: "<name>.part.<ext>". */
export function partPathFor(destination: string, windows: boolean): string {
  const folderEnd = nameFrom(destination, windows);
  const name = destination.slice(folderEnd);
  const dot = name.lastIndexOf('.');
  const hasStem = dot > 0 && /[^.]/.test(name.slice(0, dot));
  return hasStem ? `${destination.slice(0, folderEnd + dot)}.part${name.slice(dot)}` : `${destination}.part`;
}
