import type { ClipsAnalysisHighlight } from '../../shared/records/renderJob.ts';
import { roundMs } from '../../shared/records/time.ts';
import { leansBack, runUp } from '../../shared/speech/opening.ts';
import { titleFor } from '../../shared/titles/writeTitle.ts';
import { describeClip } from './describeClip.ts';
import type { SaidSentence } from './saidSentences.ts';

/** Short enough to be watched to the end, long enough to say something. */
const SHORTEST_SEC = 12;
const USUAL_SEC = { least: 18, most: 50 };
const LONGEST_SEC = 90;
/** Nobody waits through such a silence. */
const GAP_SEC = 4;
/** Each clip counts as if it held so much ordinary talk too: else one lucky sentence would beat a good half minute. */
const DOUBT_SEC = 8;
/** So much talk holds one clip at the most, and a short recording one more. */
const SECONDS_A_CLIP = 40;
const MOST_CLIPS = 30;
/** Room before the first word and after the last one, where there is any. */
const LEAD_SEC = 0.15;
const TAIL_SEC = 0.35;

/** Small beside what is said in a clip, but for the faults: they choose its edges, not where it lies. */
const EDGES = {
  leaning: -0.5,
  scrap: -0.1,
  answered: 0.15,
  hook: 0.05,
  openEnd: -0.3,
  closed: 0.06,
  goesOn: -0.04,
};

/** The score of a recording's ordinary talk is so much of that of its best moment. */
const ORDINARY_SHARE = 0.4;
/** Below this a moment is hardly better than any other; only the best one is offered all the same. */
const LEAST_SCORE = 50;

interface Candidate {
  from: number;
  to: number;
  worth: number;
}

const textsOf = ({ words }: SaidSentence): string[] => words.map(({ text }) => text);

/** What the beginning promises: most people decide within the first sentence. */
function openingWorth(first: SaidSentence, second: SaidSentence | undefined): number {
  const written = textsOf(first);
  const opening = written.slice(runUp(written));
  if (leansBack(opening)) return EDGES.leaning;
  if (opening.length < 3) return EDGES.scrap;
  return EDGES.hook * first.worth + (first.question && second && !second.question ? EDGES.answered : 0);
}

/** Whether the thought is finished: a question or somebody else comes next, a pause follows, or the speech is over. */
function endingWorth(last: SaidSentence, next: SaidSentence | undefined): number {
  if (last.question) return EDGES.openEnd;
  if (!next || next.question || next.speaker !== last.speaker || next.start - last.end > 0.8)
    return EDGES.closed;
  return /^(?:and|but|because|or|which)\b/i.test(next.text) ? EDGES.goesOn : 0;
}

const lengthWorth = (seconds: number): number =>
  -Math.max(0, USUAL_SEC.least - seconds) / 50 - Math.max(0, seconds - USUAL_SEC.most) / 100;

/** Every run of sentences that could be a clip. */
function candidates(sentences: readonly SaidSentence[], ordinary: number, shortestSec: number): Candidate[] {
  const found: Candidate[] = [];
  for (const [from, first] of sentences.entries()) {
    const opening = openingWorth(first, sentences[from + 1]);
    let weighted = ordinary * DOUBT_SEC;
    let speechSec = DOUBT_SEC;
    for (let to = from + 1; to <= sentences.length; to += 1) {
      const last = sentences[to - 1]!;
      const seconds = last.end - first.start;
      if (last !== first && (seconds > LONGEST_SEC || last.start - sentences[to - 2]!.end > GAP_SEC)) break;
      weighted += last.worth * (last.end - last.start);
      speechSec += last.end - last.start;
      const edges = opening + endingWorth(last, sentences[to]) + lengthWorth(seconds);
      if (seconds >= shortestSec) found.push({ from, to, worth: weighted / speechSec + edges });
    }
  }
  return found;
}

/** Whether a long silence, or nothing, lies on both sides of it. */
const isWhole = (sentences: readonly SaidSentence[], { from, to }: Candidate): boolean =>
  [from, to].every(
    (at) =>
      (sentences[at]?.start ?? Number.POSITIVE_INFINITY) - (sentences[at - 1]?.end ?? -GAP_SEC * 2) > GAP_SEC,
  );

/**
 * 0 to 100. The best moment is scored by what it is worth, so that a dull recording has no strong clips; the others by
 * how far they stand out from ordinary talk compared with it, so that the scores of a good one spread.
 */
function scoreOf(worth: number, best: number, ordinary: number): number {
  const top = 100 / (1 + Math.exp(-3.5 * (best - 0.35)));
  const standing = 1 - (best - worth) / Math.max(0.3, best - ordinary);
  return Math.max(1, Math.round(top * (ORDINARY_SHARE + (1 - ORDINARY_SHARE) * standing)));
}

/** From after the "So," of the first sentence to the end of the last. */
function spanOf(sentences: readonly SaidSentence[], { from, to }: Candidate) {
  const first = sentences[from]!;
  const skipped = runUp(textsOf(first));
  const { start } = first.words[skipped]!;
  const { end } = sentences[to - 1]!;
  const before = (first.words[skipped - 1] ?? sentences[from - 1])?.end ?? 0;
  // Half of a short pause each: the next clip may begin there.
  const after = (end + (sentences[to]?.start ?? Number.POSITIVE_INFINITY)) / 2;
  return {
    start: roundMs(
      Math.max(start - LEAD_SEC, Math.min(start, skipped > 0 || from === 0 ? before : (before + start) / 2)),
    ),
    end: roundMs(Math.min(end + TAIL_SEC, Math.max(end, after))),
  };
}

/** The moments that stand on their own, best first taken, none overlapping, in order of time. */
export function findHighlights(sentences: readonly SaidSentence[], niche?: string): ClipsAnalysisHighlight[] {
  const spokenSec = sentences.reduce((sum, { start, end }) => sum + end - start, 0);
  const ordinary =
    sentences.reduce((sum, { start, end, worth }) => sum + worth * (end - start), 0) / (spokenSec || 1);
  const most = Math.min(MOST_CLIPS, Math.ceil(spokenSec / SECONDS_A_CLIP) + 1);
  const long = candidates(sentences, ordinary, SHORTEST_SEC);
  // Where nobody speaks for the length of a clip, the little that is said is one.
  const ranked = (
    long.length > 0 ? long : candidates(sentences, ordinary, 0).filter((one) => isWhole(sentences, one))
  ).sort((a, b) => b.worth - a.worth);
  const score = ({ worth }: Candidate): number => scoreOf(worth, ranked[0]!.worth, ordinary);
  const taken: Candidate[] = [];
  for (const candidate of ranked) {
    if (taken.length === most || (taken.length > 0 && score(candidate) < LEAST_SCORE)) break;
    if (taken.every(({ from, to }) => candidate.to <= from || candidate.from >= to)) taken.push(candidate);
  }
  return taken
    .sort((a, b) => a.from - b.from)
    .map((candidate) => {
      const said = sentences.slice(candidate.from, candidate.to);
      return {
        ...spanOf(sentences, candidate),
        score: score(candidate),
        reason: describeClip(said, niche),
        title: titleFor(said),
      };
    });
}
