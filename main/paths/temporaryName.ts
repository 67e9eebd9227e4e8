import { randomBytes } from 'node:crypto';
import { basename, dirname, join } from 'node:path';
import { MOST_NAME_BYTES, withinBytes } from '../../shared/general/withinBytes.ts';

/** ".<process id>.<eight digits>.tmp", with the longest id of any system. */
const ENDING_BYTES = 24;

/** What the names of a file's half-written versions begin with. A long name is cut: the disk would refuse them. */
export const temporaryStem = (file: string): string =>
  withinBytes(basename(file), MOST_NAME_BYTES - ENDING_BYTES);

/** A name of its own for a version of the file that is still being written. */
export const temporaryName = (file: string): string =>
  join(dirname(file), `${temporaryStem(file)}.${process.pid}.${randomBytes(4).toString('hex')}.tmp`);
