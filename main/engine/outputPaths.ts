import { basename, isAbsolute, join } from 'node:path';
import type { RenderJob } from '../../shared/records/renderJob.ts';

/** Where a render writes its video. */
export function renderDestination(job: Pick<RenderJob, 'input' | 'outputDir' | 'outputPath'>): string {
  if (job.outputPath) return job.outputPath;
  const name = basename(job.input);
  const dot = name.lastIndexOf('.');
  const stem = dot > 0 && dot < name.length - 1 ? name.slice(0, dot) : name;
  return join(job.outputDir, `${stem}.mp4`);
}

/** The name under which the engine writes while it renders: "<name>.part.<ext>". */
export function partPathFor(destination: string, windows = process.platform === 'win32'): string {
  const folderEnd = Math.max(destination.lastIndexOf('/'), windows ? destination.lastIndexOf('\\') : -1) + 1;
  const name = destination.slice(folderEnd);
  const dot = name.lastIndexOf('.');
  const hasStem = dot > 0 && /[^.]/.test(name.slice(0, dot));
  return hasStem ? `${destination.slice(0, folderEnd + dot)}.part${name.slice(dot)}` : `${destination}.part`;
}

export function cancelledRenderParts(job: Pick<RenderJob, 'input' | 'outputDir' | 'outputPath'>): string[] {
  const destination = renderDestination(job);
  return isAbsolute(destination) ? [partPathFor(destination)] : [];
}
