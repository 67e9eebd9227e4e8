import { videoName } from '../../../shared/job/outputPaths.ts';

/** Without the last extension; a name that only begins with a full stop has none. */
export const stem = (name: string): string => name.replace(/(?<=.)\.[^.]*$/s, '');

/** The video's own name in the output folder, as an MP4. */
export function defaultOutputPath(outputDir: string, name: string): string {
  const separator = outputDir.includes('\\') && !outputDir.includes('/') ? '\\' : '/';
  return `${outputDir.replace(/[/\\]+$/, '')}${separator}${videoName(stem(name))}`;
}
