import type { Niche } from '../../shared/records/clipsProject.ts';
import { contentWords } from '../../shared/speech/contentWords.ts';

/** Fields with the people who follow them and words that give them away. */
const FIELDS: readonly { text: string; audience: string; words: string }[] = [
  {
    text: 'Business and start-ups',
    audience: 'founders and people who want to start a company',
    words:
      'business company companies startup founder founders customer customers market sales sell product products team teams hire hired employees office offices investor investors profit revenue growth brand marketing entrepreneur competition boss',
  },
  {
    text: 'Money and investing',
    audience: 'people who want to do more with their money',
    words:
      'money invest investing investment stocks bank debt savings save budget interest mortgage wealth rich retirement income tax taxes crypto bitcoin fund',
  },
  {
    text: 'Fitness',
    audience: 'people who train',
    words:
      'workout gym muscle muscles training exercise exercises strength weights running cardio protein reps squat coach athlete athletes marathon stretching',
  },
  {
    text: 'Food and cooking',
    audience: 'people who like to cook',
    words:
      'cook cooking recipe recipes food kitchen restaurant chef taste flavour flavor salt butter sauce oven bake baking dinner ingredients pasta',
  },
  {
    text: 'Health',
    audience: 'people who want to live healthier',
    words:
      'health healthy doctor doctors sleep disease medicine hospital patients diet brain stress vitamin vitamins blood therapy anxiety symptoms',
  },
  {
    text: 'Technology',
    audience: 'people who like technology',
    words:
      'software computer computers code coding app apps internet technology data robot robots algorithm developer developers engineer engineers phone hardware artificial intelligence programming',
  },
  {
    text: 'Relationships',
    audience: 'couples and people looking for love',
    words:
      'relationship relationships dating marriage married husband wife girlfriend boyfriend partner divorce wedding couple couples',
  },
  {
    text: 'Family and parenting',
    audience: 'parents',
    words:
      'parents parenting kids children baby mother father daughter son family school toddler teenager pregnant',
  },
  {
    text: 'Sport',
    audience: 'sports fans',
    words:
      'football soccer basketball tennis baseball game games league season goal goals championship match player players coach stadium olympic',
  },
  {
    text: 'Education',
    audience: 'people who like to learn',
    words:
      'student students teacher teachers university college class learn learning exam exams study studying science history research professor lesson',
  },
  {
    text: 'Travel',
    audience: 'people who like to travel',
    words:
      'travel travelling traveling trip flight flights airport hotel hotels country countries city island beach passport tourist tourists mountains',
  },
  {
    text: 'Music and film',
    audience: 'fans of music and film',
    words:
      'music song songs album band guitar concert singer film films movie movies actor actors director scene studio audience stage',
  },
];

/** A subject must be spoken of this often, and in so many different words, to be what a recording is about. */
const LEAST_SHARE = 0.02;
const LEAST_WORDS = 4;

/** What the recording is about, or null when no field stands out. */
export function detectNiche(text: string): Niche | null {
  const said = contentWords(text);
  const ranked = FIELDS.map((field) => {
    const words = new Set(field.words.split(' '));
    const hits = said.filter((word) => words.has(word));
    return { field, hits: hits.length, different: new Set(hits).size };
  }).sort((a, b) => b.hits - a.hits);
  const best = ranked[0];
  if (!best || best.hits < said.length * LEAST_SHARE || best.different < LEAST_WORDS) return null;
  return { text: best.field.text, source: 'detected', audience: best.field.audience };
}

/** The words that tell of a niche: its own, and those of the fields it names. */
export function nicheWords({ text }: Niche): Set<string> {
  const own = contentWords(text);
  const related = FIELDS.filter((field) => {
    const known = new Set([...field.words.split(' '), ...contentWords(field.text)]);
    return own.some((word) => known.has(word));
  });
  return new Set([...own, ...related.flatMap((field) => field.words.split(' '))]);
}
