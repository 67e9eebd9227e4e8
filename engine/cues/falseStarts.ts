import { isFiller } from '../../shared/cuts/wordKeys.ts';
import type { Cues } from '../../shared/records/speech.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { plainWord, UNFINISHED } from '../../shared/speech/sentences.ts';

const LONGEST_WORDS = 12;
const LONGEST_SEC = 4;
/** The shortest pause between a broken-off sentence and its restart. */
const HESITATION_SEC = 0.2;

const set = (words: string): ReadonlySet<string> => new Set(words.split(' '));

/** A new clause begins with these. */
const BEGINNINGS = set("i we he she they i'm we're he's she's they're i've we've and but so because");
const ARTICLES = set('a an the my your his her its our their every some any');
/** After these a person is "me" or "them", never "I" or "they". */
const PREPOSITIONS = set("of to with from for at into onto i'm we're they're");

/** Detects word pairs that can't occur inside one sentence, such as "to the | I" or "with | we". */
const breaksOff = (last: string, next: string): boolean =>
  (ARTICLES.has(last) && (BEGINNINGS.has(next) || ARTICLES.has(next))) ||
  (PREPOSITIONS.has(last) && BEGINNINGS.has(next));

interface Said {
  text: string;
  at: number;
}

/** Stretches that a speaker abandoned and began again, told by the words that come twice. */
export function findFalseStarts(words: readonly TranscriptWord[]): Cues['falseStarts'] {
  const said: Said[] = words.flatMap(({ text }, at) =>
    isFiller(text) ? [] : [{ text: plainWord(text), at }],
  );
  const wordAt = (index: number) => words[said[index]!.at]!;

  const isAbandoned = (from: number, again: number): boolean => {
    let same = 0;
    while (said[again + same] && said[from + same]!.text === said[again + same]!.text) same += 1;
    if (same === 0) return false;
    const [last, next] = [wordAt(again - 1), wordAt(again)];
    const lastText = said[again - 1]!.text;
    if (breaksOff(lastText, said[again]!.text)) return true;
    if (same < 2) return false;
    // "I want to | I want to go", but not "the best of the best of the best".
    if (same >= again - from && BEGINNINGS.has(said[from]!.text)) return true;
    return UNFINISHED.has(lastText) && next.start - last.end >= HESITATION_SEC;
  };

  const restartOf = (from: number): number | null => {
    for (let again = from + 1; again < said.length; again++) {
      const last = wordAt(again - 1);
      if (said[again]!.at - said[from]!.at > LONGEST_WORDS || last.end - wordAt(from).start > LONGEST_SEC)
        return null;
      // What ends with a full stop was finished.
      if (/[.?!…]["”’)]*$/.test(last.text)) return null;
      if (isAbandoned(from, again)) return again;
    }
    return null;
  };

  const found: Cues['falseStarts'] = [];
  for (let from = 0; from < said.length; from++) {
    const again = restartOf(from);
    if (again === null) continue;
    found.push({ from: said[from]!.at, to: said[again]!.at - 1 });
    from = again - 1;
  }
  return found;
}
