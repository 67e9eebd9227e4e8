import type { TextLook, TitleLook } from '../records/looks.ts';
import { TEXT_FIELDS, TITLE_EXTRAS, type TitleExtra } from './textLookFields.ts';

const { position: _, ...PLACELESS } = TEXT_FIELDS;
const LOOK_KEYS = Object.keys(PLACELESS) as (keyof typeof PLACELESS)[];
const TITLE_EXTRA_KEYS = Object.keys(TITLE_EXTRAS) as TitleExtra[];

/** The given keys that the record has, copied as they are. */
const pick = <T extends object, K extends keyof T>(record: T, keys: readonly K[]): Partial<Pick<T, K>> =>
  Object.fromEntries(keys.filter((key) => key in record).map((key) => [key, record[key]])) as Partial<
    Pick<T, K>
  >;

/** The part of a look that captions and titles share, without its place. */
export const lookOf = (look: Partial<TextLook>): Partial<Omit<TextLook, 'position'>> => pick(look, LOOK_KEYS);

export const titleLookExtras = (title: Partial<TitleLook>): Pick<TitleLook, TitleExtra> =>
  pick(title, TITLE_EXTRA_KEYS);
