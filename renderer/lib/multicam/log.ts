/*
 * Creates the one `multicam` logger that its importers share.
 */
import { rlog } from '../log/rlog.ts';

export const log = rlog('multicam');
