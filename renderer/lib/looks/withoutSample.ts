import { memoizeWeak } from '../../../shared/general/memoizeWeak.ts';
import { title0, wm0 } from '../../../shared/looks/defaultLooks.ts';
import type { TitleLook, WatermarkLook } from '../../../shared/records/looks.ts';

type WrittenLook = TitleLook | WatermarkLook;

const TITLE = title0().text;
const HANDLE = wm0().text;

const isSample = (look: WrittenLook): boolean =>
  'on' in look ? look.text === HANDLE : look.mode !== 'user' && look.text === TITLE;

const emptied = memoizeWeak((look: WrittenLook) => ({ ...look, text: '' }));

/**
 * The look, with no text where it still has the one that it came with. Whatever shows or exports a title or a watermark
 * reads it through here: else every video says "@yourhandle", which nobody wrote.
 */
export const withoutSample = <Look extends WrittenLook>(look: Look): Look =>
  isSample(look) ? (emptied(look) as Look) : look;
