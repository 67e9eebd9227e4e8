import { capital } from '../../shared/general/capital.ts';
import { roundMs } from '../../shared/records/time.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { hasEndMark, plainWord, UNFINISHED, writeSentences } from '../../shared/speech/sentences.ts';
import type { Alignment } from './aligner/createAligner.ts';

export interface Transcript {
  /** Chunks are counted from 0, and come in any order. */
  add(index: number, heard: Alignment): void;
  /** Up to the first chunk that is still missing. */
  written(): TranscriptWord[];
}

/** After a longer pause between two chunks, a sentence without its full stop is over all the same. */
const SENTENCE_PAUSE_SEC = 0.5;
/** Up to here, somebody who stops after "the" or "because" is only thinking. */
const THINKING_SEC = 3;

/** Words that are no names: they lose their capital when their sentence turns out to have begun earlier. */
const COMMON: ReadonlySet<string> = new Set([
  ...[...UNFINISHED].filter((word) => !/^i\b/.test(word)),
  ...`that this these those it it's that's there you you're in on by so not what which who how where just like be
  been have has had do does did can could would should all one more up out then also`.split(/\s+/),
]);

const withFullStop = (text: string): string => (hasEndMark(text) ? text : `${text.replace(/[,;:-]+$/, '')}.`);

/** People seldom say more words in one sentence, or without a comma. */
const LONGEST_SENTENCE = 45;
const LONGEST_CLAUSE = 12;

/** Some chunks come without their full stops, and get them from the pauses. What follows decides on the last one. */
function punctuated(words: readonly TranscriptWord[]): readonly TranscriptWord[] {
  const sentences = 1 + words.slice(0, -1).filter(({ text }) => hasEndMark(text)).length;
  const hasMarks = words.some(({ text }) => /[.,?!]/.test(text));
  if (words.length <= (hasMarks ? sentences * LONGEST_SENTENCE : LONGEST_CLAUSE)) return words;
  const written = writeSentences(words);
  return written.at(-1)!.text.endsWith('?') ? written : written.with(-1, words.at(-1)!);
}

/** The recogniser takes each chunk for a text of its own; this mends the last word of one and the first of the next. */
function seam(last: TranscriptWord, first: TranscriptWord): [string, string] {
  const pause = first.start - last.end;
  const bare = last.text.replace(/\.+$/, '');
  const goesOn = hasEndMark(last.text)
    ? /^(?:an?|the|my|your|our|their|and|or|but|because|than|very|if|of)$/.test(bare) && pause < THINKING_SEC
    : pause < (UNFINISHED.has(plainWord(bare)) || bare.endsWith(',') ? THINKING_SEC : SENTENCE_PAUSE_SEC);
  if (!goesOn) return [withFullStop(last.text), capital(first.text)];
  return [bare, COMMON.has(plainWord(first.text)) ? first.text.toLowerCase() : first.text];
}

/** Joins the chunks' words into one text with capitals and punctuation, in which no two words overlap. */
export function createTranscript(): Transcript {
  const early = new Map<number, Alignment>();
  const words: TranscriptWord[] = [];
  /** The last word of the text; fillers may follow it. */
  let lastAt = -1;
  let next = 0;

  const append = (heard: Alignment): void => {
    const said = punctuated(heard.words).map((word, at, all) =>
      at > 0 && hasEndMark(all[at - 1]!.text) ? { ...word, text: capital(word.text) } : { ...word },
    );
    const [last, first] = [words[lastAt], said[0]];
    if (first && last) {
      const [lastText, firstText] = seam(last, first);
      words[lastAt] = { ...last, text: lastText };
      first.text = firstText;
    } else if (first) first.text = capital(first.text);
    for (const word of [...said, ...heard.fillers].sort((a, b) => a.start - b.start)) {
      const start = Math.max(roundMs(word.start), words.at(-1)?.end ?? 0);
      words.push({ text: word.text, start, end: Math.max(start, roundMs(word.end)) });
      if (word === said.at(-1)) lastAt = words.length - 1;
    }
  };

  return {
    add(index, heard) {
      early.set(index, heard);
      for (; early.has(next); early.delete(next++)) append(early.get(next)!);
    },
    written: () =>
      words.map((word, at) => (at === lastAt ? { ...word, text: withFullStop(word.text) } : word)),
  };
}
