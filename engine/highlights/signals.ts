import { plainWord } from '../speech/sentences.ts';

/** What makes people keep listening. */
export type Signal = 'question' | 'figure' | 'claim' | 'feeling' | 'story' | 'advice' | 'niche' | 'voice';

export const SIGNAL_WORTH: Record<Signal, number> = {
  question: 0.9,
  figure: 0.7,
  claim: 1,
  feeling: 1,
  story: 0.6,
  advice: 0.8,
  niche: 0.9,
  voice: 0.7,
};

const list = (words: string): Set<string> => new Set(words.trim().split(/\s+/));

const WORDS: Partial<Record<Signal, Set<string>>> = {
  figure:
    list(`ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen twenty thirty forty
    fifty sixty seventy eighty ninety hundred thousand million billion percent dollars euros pounds half double twice`),
  claim:
    list(`never always nobody everybody everyone nothing everything secret mistake mistakes worst best biggest
    greatest hardest smartest wrong truth reason impossible crazy insane incredible unbelievable amazing shocking
    strange surprising myth lie lied lies nobody's guaranteed literally completely changed important only`),
  feeling:
    list(`love loved hate hated cry cried crying afraid scared fear terrified angry pain painful hurt proud
    ashamed embarrassed lonely happy sad sorry forgive forgave died death dying dead lost losing failed failure heart
    heartbroken joy laughed tears miss missed dream dreams hope desperate alone worried panic`),
};

const PHRASES: Partial<Record<Signal, RegExp>> = {
  figure:
    /\b(?:two|three|four|five|six|seven|eight|nine) (?:years|months|weeks|days|hours|times|people|kids)\b|\d/,
  claim:
    /\b(?:the (?:one|only|first) thing|here is the|here's the|that's why|that is why|no one|turns out)\b/,
  story:
    /\b(?:i|we|he|she|they) (?:was|were|had|said|told|asked|went|called|lost|found|got|made|did|started|stopped|learned|realised|realized|thought|knew|felt|hired|stood|closed|never)\b|\b(?:one day|suddenly|at that moment|that was the day)\b/,
  advice:
    /\b(?:if you|you should|you need to|you have to|you can|you want to|you will|don't|do not|make sure|start with|stop|how to|my advice|never)\b/,
};

/** What belongs to a show and not to its subject. */
const HOUSEKEEPING =
  /\b(?:welcome (?:back|to)|thank you (?:so much )?for|thanks for|subscribe|sponsor|sponsored|link in the|next episode|see you next|so much for (?:coming|having|watching|listening)|for having me|let us (?:finish|start|talk)|let's (?:finish|start|get started))\b/;

/** Beginnings that lean on what was said before. */
const LEANING = list(
  'and but because so he she it they that this those these then also or which him her them there yes no yeah',
);

const SMALL =
  list(`a an the and or but if so of to in on at by for with from as is are was were be been am i you he she
  it we they me him her us them my your his its our their this that these those there here do does did have has had
  not no yes can could will would should may might just very really then than when what who how why where which all
  some any one more most about up out into over after before also only even like well know get got go going say said
  because want think thing things lot make made people time i'm it's don't that's you're we're let`);

export const contentWords = (text: string): string[] =>
  text
    .split(/\s+/)
    .map(plainWord)
    .filter((word) => word.length > 2 && !SMALL.has(word));

export const leansBack = (text: string): boolean => LEANING.has(plainWord(text.split(/\s+/)[0] ?? ''));
export const isHousekeeping = (plain: string): boolean => HOUSEKEEPING.test(plain);

/** The signals that a sentence's words give; `plain` is in small letters without marks. */
export function wordSignals(plain: string, question: boolean, niche: ReadonlySet<string>): Signal[] {
  const words = plain.split(' ');
  const found = (Object.keys(SIGNAL_WORTH) as Signal[]).filter(
    (signal) =>
      // "Why did you stop?" advises nobody.
      !(question && signal === 'advice') &&
      (words.some((word) => WORDS[signal]?.has(word)) || PHRASES[signal]?.test(plain)),
  );
  if (question) found.push('question');
  if (words.some((word) => niche.has(word))) found.push('niche');
  return found;
}
