import { isClipsWord } from '../../../shared/clips/isClipsWord.ts';
import type { TranscriptWord } from '../../../shared/records/words.ts';
import { rlog } from '../log/rlog.ts';

const log = rlog('words');

/** The well-formed words of a transcript from outside; the same list when that is all of them. `scope` is for the log. */
export function sanitizeWords(raw: unknown, scope: string): TranscriptWord[] {
  if (raw === null || raw === undefined) return [];
  if (!Array.isArray(raw)) {
    log.warn('transcript was not an array — ignoring it', { scope, received: typeof raw });
    return [];
  }
  const kept = raw.filter(isClipsWord);
  if (kept.length === raw.length) return raw;
  log.warn('dropped malformed transcript words', {
    scope,
    dropped: raw.length - kept.length,
    total: raw.length,
  });
  return kept;
}
