import { readOr } from './readOr.ts';

/** Undefined for a text that isn't JSON. */
export const parseJson = (text: string): unknown => readOr(() => JSON.parse(text), undefined);
