import { isFiller } from '../cuts/wordKeys.ts';
import { plainWord } from './sentences.ts';

export const wordSet = (words: string): ReadonlySet<string> => new Set(words.trim().split(/\s+/));

const SMALL =
  wordSet(`a an the and or but if so of to in on at by for with from as is are was were be been am i you he she
  it we they me him her us them my your his its our their this that these those there here do does did have has had
  not no yes can could will would should may might just very really then than when what who how why where which all
  some any one more most about up out into over after before also only even like well know get got go going say said
  because want think thing things lot make made people time i'm it's don't that's you're we're let yeah okay right mean kind sort actually basically maybe
  probably something anything someone somebody way now still much many other another own same too been being doing
  done gets getting goes gonna wanna come comes came take takes see look need needs tell told saying talk talking
  good great little bit stuff guess sure two first back down off through around while until again ever never always
  every each both such must put use used using trying try makes making thought whatever pretty quite definitely`);

/** Whether a word in small letters tells what is being talked about. */
export const isContentWord = (word: string): boolean =>
  word.length > 2 &&
  !SMALL.has(word) &&
  !isFiller(word) &&
  !/'(?:t|ll|re|ve|d)$/.test(word) &&
  !SMALL.has(word.replace(/'s$/, ''));

export const contentWords = (text: string): string[] =>
  text.split(/\s+/).map(plainWord).filter(isContentWord);
