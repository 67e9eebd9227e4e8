/** Without the words that only speech needs. */
export const shorten = (text: string): string =>
  text
    .replace(
      /(?<!\b(?:not|how|\w+n't) )\b(?:really|actually|just|basically|very|literally|honestly) (?=\w)/gi,
      '',
    )
    .replace(/(?<=\w )that (?=(?:i|you|we|they)\b)/gi, '')
    .replace(/\bin order to\b/gi, 'to')
    // "A very expensive habit" has become "a expensive habit".
    .replace(/\b(a)n? (?=(\w+))/gi, (_, article: string, next: string) =>
      /^(?:[aeiou]|hour|honest|8|11$|18$)/i.test(next) && !/^(?:uni|use|usu|eu|one|once)/i.test(next)
        ? `${article}n `
        : `${article} `,
    );
