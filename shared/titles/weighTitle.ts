import { contentWords } from '../speech/contentWords.ts';
import { FORMS, isAsked, type Part } from './forms.ts';

const DENIAL = /\b(?:not|never|nobody|no one|nothing|none|cannot|\w+n't)\b/;
const FIRM = /^you (?:can't|cannot|should|shouldn't|must|never)\b/;
const STRONG =
  /\b(?:best|worst|the most|\w*mistakes?|hard(?:er|est)?|los(?:e|es|ing|t)|money|die[sd]?|dying|dea(?:d|th)|kill\w*|secrets?|fail\w*|fear|wrong|truth|lie[sd]?|rich|poor|free|dangerous|\w+illion|cheap\w*|expensive|impossible)\b/g;

/**
 * How well it reads as a title. The weights were fitted on phrases that somebody had rated; more traits told nothing
 * more. `named` counts the words that point at something in the title itself.
 */
export function weighTitle(text: string, { form, cost, whole }: Part, named: number): number {
  const plain = text.toLowerCase();
  const content = contentWords(text).length;
  const words = text.split(' ').length;
  const isHook = isAsked(form) || form === 'how';
  const traits: readonly (readonly [boolean, number])[] = [
    [!whole, -0.2],
    [DENIAL.test(plain), 0.4],
    [FIRM.test(plain), 0.25],
    [/^you\b/.test(plain) && !FIRM.test(plain), -0.2],
    [/^i\b/.test(plain), -0.15],
    [/ (?:you|your)\b/.test(plain), 0.2],
    [/\byou (?:may|might|could|would)\b/.test(plain) && !isAsked(form), -0.3],
    [content >= 3, 0.2],
    [content === 1, -0.1],
    [words === 3, -0.2],
    [isHook && /,| and /.test(plain), -0.35],
    [!isHook && plain.includes(','), -0.3],
  ];
  return (
    0.6 +
    FORMS[form] -
    cost +
    traits.reduce((sum, [holds, worth]) => sum + (holds ? worth : 0), 0) +
    0.2 * Math.min(2, plain.match(STRONG)?.length ?? 0) -
    0.2 * named -
    0.02 * Math.max(0, text.length - 42)
  );
}
