import { sum } from '../general/sum.ts';

/**
 * What each word of a phrase adds to how well it reads as a title. Fitted to 4,000 phrases of podcasts that somebody had
 * rated; whoever wants other titles changes them here. Also two words in a row; "^" stands before the first, "$" after
 * the last.
 */
const TABLE: readonly (readonly [number, string])[] = [
  [-0.8, `answer`],
  [-0.6, `example | questions`],
  [-0.5, `also | as well | bunch | different | don't know | question | talking | we'll | which`],
  [
    -0.4,
    `around | ask | both | called | case | clear | couple | definitely | either | follow | guess | happening
    | hear | i'll | in$ | later | name | ^now | obviously | ^our | point | remember | second | specific
    | stuff | sure | there's | third | together | too$ | usually | whatever`,
  ],
  [
    -0.3,
    `a bunch | a couple | a few | add | ago | agree | and | book | call | check | coming | do a | else
    | exactly | few | for you | forward | full | go to | heard | here | hope | i can | i can't | i saw
    | i think | i will | ^i'm going | idea$ | imagine | information | little | looking | lots | lots of
    | maybe | mean | meeting | mind | multiple | next | ones | open | or | part | probably | saying | seeing
    | share | show | some | start with | story | that was | the other | then | three | two | we can | what i
    | what the | word | wrong$ | you could | you may | you might | ^you should | you would`,
  ],
  [
    -0.2,
    `^a | across | already | amount | another | anything | asked | at the | between | bit | bring | building
    | but | certain | come | don't think | each | early | everything | excited | far | favorite | five | four
    | generally | get the | give | gonna | had a | happened | has a | have any | have no | have some | haven't
    | here's | ^i can't | ^i could | i mean | i need | ^i'm | interesting | is in | is$ | it | kind | last
    | let's say | line | list | listen | lot | ^make | make a | make sure | me | moment | necessarily
    | of things | on | on$ | one | one$ | other | out | particular | piece | place | possible | pretty
    | process | question$ | read | ready | really | recently | said | same | say | says | see | set | six
    | somebody | something | sort | start | started | starting | tell you | that | that is | that$ | ^the
    | the | the answer | the second | the whole | there | there$ | thing | this$ | through | today$ | up the
    | us | watch | ^we do | we get | we got | ^we have | we'd | ^we're | we're going | we've | went to
    | what you're | whole | will be | with | with you | would be | wrote | yeah | yet | yet$ | you | you can
    | ^you need | you want | you'll | you're | you've`,
  ],
  [
    0.2,
    `again$ | and i | at all | away | ^be | be a | best | biggest | body | break | can | can't | changed
    | cheap | cheaper | control | cost | crazy | cut | dangerous | dead | deal | death | did you | die | died
    | dies | ^do | down$ | dying | easy | every | everybody | everything$ | expensive | fail | failed
    | failing | fails | failure | fear | harder | hardest | ^i had | ^i'm a | i'm a | important$ | impossible
    | ^is | is not | is so | kill | killed | kills | know what | less | lie | lied | lies | loses | losing
    | lot of | love | low | made | matter | me$ | mistake | mistakes | myself | no | often | only | out of
    | person$ | poor | rate | reason | rich | school$ | secret | secrets | sleep | social | ^sometimes | stay
    | that the | the most | the next | the time | the truth | ^there were | ^there's so | there's so | thought
    | times | to think | told | tried | trillion | universe | us$ | ways | ^what | ^what is | when | will
    | worst | ^you don't`,
  ],
  [
    0.3,
    `always | become | buy | care | change | ^everybody | everyone | felt | future | grow | ^how | how do
    | how to | ^i started | kids | know how | learning | make | million | money$ | need | needs | never
    | no one | own | real | should | so many | stop | successful | the world | ^there's no | too | value
    | wanted | we know | ^what's | ^why | world | would you | years | yourself | zero`,
  ],
  [
    0.4,
    `advice | billion | business | ever | food | human | learn | leave | people | problem | science | sell
    | technology | want | wants | war | why | win`,
  ],
  [0.5, `brain | career | hard | health | learned | money | problems | self | trust | truth | wrong`],
  [0.6, `job | life | risk`],
  [0.7, `bad`],
  [0.8, `lost`],
  [0.9, `lose`],
];

const WORTHS: ReadonlyMap<string, number> = new Map(
  TABLE.flatMap(([worth, words]) => words.split('|').map((word) => [word.trim(), worth] as const)),
);

/** `plain`: a phrase in small letters. */
export function wordsWorth(plain: string): number {
  const words = plain.match(/[a-z\d']+/g) ?? [];
  const terms = words.flatMap((word, at) => [word, `${word} ${words[at + 1]}`]);
  const edges = [`^${words[0]}`, `^${words[0]} ${words[1]}`, `${words.at(-1)}$`];
  return sum([...new Set([...terms, ...edges])].map((term) => WORTHS.get(term) ?? 0));
}
