// Who says what, without a trained model: short turns are grouped into more voices than there can be people. Then,
// again and again, each word goes to the voice that fits it, and the two most alike voices become one, until the rest
// are different people.
import { withMark } from '../../shared/caption/punctuation.ts';
import { clamp } from '../../shared/general/clamp.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { hasEndMark } from '../../shared/speech/sentences.ts';
import { type Choice, followVoices } from './followVoices.ts';
import { joinVoices } from './joinVoices.ts';
import { addStep, createMatch, difference, leaningOn, noVoice, together, type Voice } from './voice.ts';
import { STEPS_A_SECOND, type VoicePrints } from './voicePrints.ts';

interface VoiceCount {
  min: number;
  max: number;
}

/** People mostly take turns at a pause or at the end of a sentence. */
const TURN_PAUSE_SEC = 0.18;
const CHANGE_COST = { atBorder: 20, elsewhere: 50 };
/** While voices are learnt a change costs more: else one person's high and low words would become two voices. */
const LEARNING_COST = 2.2;
const TURN_STEPS = 1.5 * STEPS_A_SECOND;
/** Less speech doesn't tell what a voice sounds like. */
const TELLING_STEPS = 0.7 * STEPS_A_SECOND;
/** Comparing each turn with every other takes too long for more; these are picked from the whole recording. */
const MOST_TURNS = 200;
/** The voices are learnt from at most so many words, in blocks from the whole recording. */
const LESSON = { blocks: 100, words: 40 };
const FIRST_VOICES = 12;
/** A voice that says less is a laugh, a shout or a noise rather than a person. */
const LEAST_SHARE = 0.04;
const PERSON_STEPS = { least: 1.5 * STEPS_A_SECOND, most: 8 * STEPS_A_SECOND };
/** Moments this far below the recording's loud ones are breath and room. */
const QUIET_DB = 35;
/** One person's voice also changes within a recording; different people differ more. */
const SAME_PERSON = 2.15;
const STEADYING_STEPS = STEPS_A_SECOND;
/** Nothing here rules out that two people sound alike. */
const MOST_CONFIDENCE = 0.95;

interface Spoken {
  /** Made anew at each call: hours of them would fill the memory. */
  sound: () => Voice;
  afterBorder: boolean;
}

const evenly = <T>(items: readonly T[], most: number): T[] =>
  items.filter(
    (_, at) => Math.floor(((at + 1) * most) / items.length) > Math.floor((at * most) / items.length),
  );

function spokenWords(words: readonly TranscriptWord[], prints: VoicePrints, startSec: number): Spoken[] {
  const stepsOf = ({ start, end }: TranscriptWord) =>
    [start, end].map((sec) => clamp(Math.round((sec - startSec) * STEPS_A_SECOND), 0, prints.levels.length));
  const levels = Float32Array.from(
    evenly(words, 2000).flatMap((word) => [...prints.levels.subarray(...stepsOf(word))]),
  );
  const quiet = (levels.sort()[Math.floor(levels.length * 0.95)] ?? 0) - QUIET_DB;
  return words.map((word, index) => {
    const before = words[index - 1];
    const sound = (): Voice => {
      const [from, to] = stepsOf(word);
      const voice = noVoice();
      for (let step = from!; step < to!; step++)
        if (prints.levels[step]! > quiet) addStep(voice, prints, step);
      return voice;
    };
    return {
      sound,
      afterBorder: !before || word.start - before.end >= TURN_PAUSE_SEC || hasEndMark(withMark(before).text),
    };
  });
}

/** The words to learn from, with their sounds at hand. */
function lessonOf(spoken: readonly Spoken[]): Spoken[] {
  const blocks = Array.from({ length: Math.ceil(spoken.length / LESSON.words) }, (_, block) => block);
  return evenly(blocks, LESSON.blocks).flatMap((block, index, taken) =>
    spoken.slice(block * LESSON.words, (block + 1) * LESSON.words).map((word, at) => {
      const sound = word.sound();
      return {
        sound: () => sound,
        afterBorder: word.afterBorder || (at === 0 && taken[index - 1] !== block - 1),
      };
    }),
  );
}

function turnsOf(spoken: readonly Spoken[]): Voice[] {
  const turns: Voice[] = [];
  for (const { sound, afterBorder } of spoken) {
    const last = turns.at(-1);
    if (!last || afterBorder || last.count >= TURN_STEPS) turns.push(sound());
    else turns[turns.length - 1] = together([last, sound()]);
  }
  return turns.filter(({ count }) => count >= TELLING_STEPS);
}

function choose(spoken: readonly Spoken[], voices: readonly Voice[], costs = 1): Choice[] {
  const everybody = together(voices);
  const matches = voices.map((voice) => createMatch(leaningOn(voice, everybody, STEADYING_STEPS)));
  const fits = spoken.map((word) => {
    const sound = word.sound();
    return matches.map((match) => match(sound));
  });
  return followVoices(
    fits,
    spoken.map(({ afterBorder }) => costs * (afterBorder ? CHANGE_COST.atBorder : CHANGE_COST.elsewhere)),
  );
}

/** The voices as the words that fit them best sound. One that keeps next to nothing goes, while enough are left. */
function relearn(lesson: readonly Spoken[], voices: readonly Voice[], least: number): readonly Voice[] {
  const choices = choose(lesson, voices, LEARNING_COST);
  const total = voices.reduce((sum, { count }) => sum + count, 0);
  const enough = clamp(total * LEAST_SHARE, PERSON_STEPS.least, PERSON_STEPS.most);
  const learnt = voices
    .map((_, voice) =>
      together(lesson.filter((_, at) => choices[at]!.voice === voice).map(({ sound }) => sound())),
    )
    .filter(({ count }) => count >= enough);
  return learnt.length >= least ? learnt : voices;
}

function learnVoices(lesson: readonly Spoken[], { min, max }: VoiceCount): readonly Voice[] {
  let voices: readonly Voice[] = joinVoices(evenly(turnsOf(lesson), MOST_TURNS), FIRST_VOICES);
  while (voices.length > 1) {
    voices = relearn(lesson, relearn(lesson, voices, min), min);
    const pairs = voices.flatMap((a, i) =>
      voices.slice(0, i).map((b) => ({ a, b, apart: difference(a, b) })),
    );
    const alike = pairs.filter(({ apart }) => apart <= SAME_PERSON);
    if (voices.length <= min || (alike.length === 0 && voices.length <= max)) break;
    // Where different people must share a voice, those who say little give way.
    const cost = ({ a, b, apart }: (typeof pairs)[number]): number =>
      alike.length > 0 ? apart : (apart * a.count * b.count) / (a.count + b.count);
    const { a, b } = pairs.reduce((best, pair) => (cost(pair) < cost(best) ? pair : best));
    voices = [together([a, b]), ...voices.filter((voice) => voice !== a && voice !== b)];
  }
  return voices;
}

/** The words with who says them: voices are counted in the order in which they are first heard. */
export function findVoices(
  words: readonly TranscriptWord[],
  prints: VoicePrints,
  startSec: number,
  count: VoiceCount = { min: 1, max: 10 },
): TranscriptWord[] {
  if (count.max === 1) return words.map((word) => ({ ...word, speaker: 0, speakerConf: 1 }));
  const spoken = spokenWords(words, prints, startSec);
  const voices = learnVoices(lessonOf(spoken), count);
  // Too little is said to tell.
  if (voices.length === 0) return words.map((word) => ({ ...word, speaker: 0, speakerConf: 0.5 }));
  const labels = new Map<number, number>();
  return choose(spoken, voices).map(({ voice, confidence }, index) => {
    if (!labels.has(voice)) labels.set(voice, labels.size);
    const speakerConf = Math.round(100 * confidence * MOST_CONFIDENCE) / 100;
    return { ...words[index]!, speaker: labels.get(voice)!, speakerConf };
  });
}
