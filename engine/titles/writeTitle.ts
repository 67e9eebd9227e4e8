import { titleAtIntensity } from '../../shared/looks/titleAtIntensity.ts';
import type { TitleIntensity } from '../../shared/records/looks.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { saidSentences } from '../highlights/saidSentences.ts';
import { titleFor } from './titleFor.ts';

/** Writes a title from the transcript at the given intensity; empty when nothing is said. */
export function writeTitle(words: readonly TranscriptWord[], intensity: TitleIntensity): string {
  const all = saidSentences(words, new Set(), null);
  const subject = all.filter(({ traits }) => !traits.housekeeping);
  return titleAtIntensity(titleFor(subject.length > 0 ? subject : all), intensity);
}
