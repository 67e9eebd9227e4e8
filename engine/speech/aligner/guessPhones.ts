/** Spelling → sound, the first match counts. Rough, but an aligner only has to tell a word from its neighbours. */
const RULES =
  `tion=SH AH N|sion=ZH AH N|ture=CH ER|ough=OW|augh=AO|igh=AY|tch=CH|sch=S K|ch=CH|sh=SH|th=TH|ph=F|wh=W|ck=K
|ng=NG|qu=K W|^kn=N|^wr=R|gh=G|dg=JH|c(?=[eiy])=S|g(?=[ey])=JH|ee=IY|ea=IY|ie=IY|oo=UW|ou=AW|ow=OW|oa=OW|o[iy]=OY
|a[iy]=EY|e[iy]=EY|a[uw]=AO|e[uw]=UW|ue=UW|ar=AA R|or=AO R|[eiu]r(?![aeiou])=ER|(?<=[^aeiou])le$=AH L
|(?<=[aeiou][^aeiou]+)e(?=s?$)=|a(?=[^aeiou]es?$)=EY|i(?=[^aeiou]es?$)=AY|o(?=[^aeiou]es?$)=OW|u(?=[^aeiou]es?$)=UW
|y(?=[aeiou])=Y|[eiy]$=IY|i(?=[aou])=IY|a$=AH|o$=OW|u$=UW|a=AE|e=EH|[iy]=IH|o=AA|u=AH|[cq]=K|h=HH|j=JH|x=K S`
    .split('|')
    .map((rule) => {
      const at = rule.lastIndexOf('=');
      return { spelling: new RegExp(rule.slice(0, at), 'y'), phones: rule.slice(at + 1).trim() };
    });

/** How a word of the letters a to z probably sounds, in the aligner's phones. */
export function guessPhones(word: string): string {
  const letters = word.replace(/[^a-z]/g, '').replace(/([^aeiou])\1/g, '$1');
  const phones: string[] = [];
  for (let at = 0; at < letters.length; ) {
    const rule = RULES.find(({ spelling }) => {
      spelling.lastIndex = at;
      return spelling.test(letters);
    });
    // The other consonants are their own phones.
    phones.push(rule ? rule.phones : letters[at]!.toUpperCase());
    at = rule ? rule.spelling.lastIndex : at + 1;
  }
  return phones.filter(Boolean).join(' ');
}
