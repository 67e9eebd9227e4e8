import { withinBytes } from '../../../shared/general/withinBytes.ts';
import { videoName } from '../../../shared/job/outputPaths.ts';

const MAX_STEM_LEN = 80;
/** However long the recording's name is, the clip's number stays in its own. */
const MOST_RECORDING_BYTES = 180;

/** A title as a part of a file name that every system takes. */
const safeFileStem = (title: string): string =>
  title
    .replace(/["<>:?*]/g, '')
    .replace(/[/\\|]+/g, '-')
    .replace(/[\s\p{Cc}]+/gu, ' ')
    .trim()
    .slice(0, MAX_STEM_LEN)
    .replace(/[\ud800-\udbff]$/, '')
    .replace(/[\s-]+$/, '');

export const clipOutputName = (recordingStem: string, number: number, title: string): string =>
  videoName(
    [withinBytes(recordingStem, MOST_RECORDING_BYTES), String(number).padStart(2, '0'), safeFileStem(title)]
      .filter(Boolean)
      .join('-'),
  );
