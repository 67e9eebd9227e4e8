import { isPeopleCap } from '../../shared/framing/peopleCap.ts';
import { isNum, isRec, isStr } from '../../shared/general/typeGuards.ts';
import type { Span } from '../../shared/records/time.ts';
import { isFiniteTrim } from '../paths/guards.ts';

const MOST_PARTS = 1000;

export interface ReframeRequest {
  path: string;
  trim?: Span;
  maxPeople?: number;
  /** Street's rhythm, which only the engine reads. */
  punch?: Record<string, unknown>;
  /** Present when the words' speaker labels count; `parts` are the seconds at which they begin anew. */
  speakers?: { parts: number[] | null };
  /** The page's name for this request. */
  run?: string;
  /** A guess at what the user opens next. */
  background: boolean;
}

const runName = (options: unknown): string | undefined =>
  isRec(options) && isStr(options.run) && /^[\w-]{1,64}$/.test(options.run) ? options.run : undefined;

const isBackgroundRequest = (options: unknown): boolean => isRec(options) && options.background === true;

function speakersRequest(options: unknown): ReframeRequest['speakers'] {
  if (!isRec(options) || !isRec(options.speakers)) return undefined;
  const given: unknown[] = Array.isArray(options.speakers.parts) ? options.speakers.parts : [];
  const valid = given.slice(0, MOST_PARTS).filter((part): part is number => isNum(part) && part >= 0);
  return { parts: valid.length > 0 ? [...new Set(valid)].sort((a, b) => a - b) : null };
}

/** What the page asked for, without whatever of it is invalid. */
export const reframeRequest = (
  path: string,
  trim: unknown,
  maxPeople: unknown,
  punch: unknown,
  options: unknown,
): ReframeRequest => ({
  path,
  trim: isFiniteTrim(trim) ? { start: trim.start, end: trim.end } : undefined,
  maxPeople: isPeopleCap(maxPeople) ? maxPeople : undefined,
  punch: isRec(punch) ? punch : undefined,
  speakers: speakersRequest(options),
  run: runName(options),
  background: isBackgroundRequest(options),
});

/** Equal for requests of the same selection. Street's have none: it wants all of its interviews framed. */
export const selectionPreviewKey = ({ path, trim, maxPeople, punch }: ReframeRequest): string | undefined =>
  punch ? undefined : JSON.stringify([path, trim?.start ?? null, trim?.end ?? null, maxPeople ?? null]);
