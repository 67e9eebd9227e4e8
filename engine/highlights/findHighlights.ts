import type { ClipsAnalysisHighlight } from '../../shared/records/renderJob.ts';
import { roundMs } from '../../shared/records/time.ts';
import { titleFor } from '../titles/titleFor.ts';
import { describeClip } from './describeClip.ts';
import type { SaidSentence } from './saidSentences.ts';
import { leansBack } from './signals.ts';

/** Short enough to be watched to the end, long enough to say something. */
const SHORTEST_SEC = 12;
const USUAL_SEC = { least: 18, most: 50 };
const LONGEST_SEC = 90;
/** Nobody waits through such a silence. */
const GAP_SEC = 4;
/** About two sentences in which nothing speaks for going on. */
const BEARABLE_LULL_SEC = 6;
/** So much talk holds one clip at the most, and a short recording one more. */
const SECONDS_A_CLIP = 40;
const MOST_CLIPS = 30;
/** Below this there is nothing in it that would stop a thumb; only the best moment is offered all the same. */
const LEAST_SCORE = 45;
/** Room before the first word and after the last one, where there is any. */
const LEAD_SEC = 0.15;
const TAIL_SEC = 0.35;

interface Candidate {
  from: number;
  to: number;
  score: number;
}

/** What the beginning promises: most people decide within the first sentence. */
const openingWorth = (sentences: readonly SaidSentence[], from: number): number => {
  const [first, second] = [sentences[from], sentences[from + 1]];
  if (!first) return 0;
  const leaning = leansBack(first.text) && !first.question ? 0.6 : 0;
  const answered = first.question && second && !second.question ? 0.5 : 0;
  return Math.min(1.2, Math.max(first.worth, (second?.worth ?? 0) * 0.6)) + answered - leaning;
};

/** Whether the thought is finished: a question comes next, a longer pause follows, or the speech is over. */
const endingWorth = (sentences: readonly SaidSentence[], to: number): number => {
  const [last, next] = [sentences[to - 1], sentences[to]];
  if (!last) return 0;
  if (last.question) return -0.8;
  const closed = !next || next.question || next.housekeeping || next.start - last.end > 0.8 ? 0.4 : 0;
  const goesOn = next && /^(?:and|but|because|so)\b/i.test(next.text) ? 0.3 : 0;
  return closed - goesOn + Math.min(0.4, last.worth * 0.2);
};

const lengthWorth = (seconds: number): number => {
  if (seconds < USUAL_SEC.least) return -(USUAL_SEC.least - seconds) / 10;
  return seconds > USUAL_SEC.most ? -(seconds - USUAL_SEC.most) / 30 : 0;
};

/** People leave in the middle when nothing happens for long, whatever comes after it. */
const lullCost = (seconds: number): number => Math.max(0, seconds - BEARABLE_LULL_SEC) / 8;

/** 0 to 100, the same scale for every recording: a dull one has no strong clips. */
const scoreOf = (worth: number): number => Math.round(100 * (1 - Math.exp(-Math.max(0, worth) / 2)));

function candidates(sentences: readonly SaidSentence[]): Candidate[] {
  const found: Candidate[] = [];
  const spoken = (sentences.at(-1)?.end ?? 0) - (sentences[0]?.start ?? 0);
  // A recording shorter than a clip is one.
  const shortest = Math.min(SHORTEST_SEC, spoken);
  for (let from = 0; from < sentences.length; from += 1) {
    const start = sentences[from]?.start ?? 0;
    const opening = openingWorth(sentences, from);
    let weighted = 0;
    let speechSec = 0;
    let lullFrom = start;
    let longestLull = 0;
    for (let to = from + 1; to <= sentences.length; to += 1) {
      const last = sentences[to - 1];
      if (!last || last.end - start > LONGEST_SEC) break;
      if (to - 1 > from && last.start - (sentences[to - 2]?.end ?? 0) > GAP_SEC) break;
      weighted += last.worth * (last.end - last.start);
      speechSec += last.end - last.start;
      if (last.worth > 0) lullFrom = last.end;
      longestLull = Math.max(longestLull, last.end - lullFrom);
      const seconds = last.end - start;
      if (seconds < shortest) continue;
      const inside = (weighted / speechSec) * 1.3;
      const worth =
        inside + opening + endingWorth(sentences, to) + lengthWorth(seconds) - lullCost(longestLull);
      found.push({ from, to, score: scoreOf(worth) + worth / 100 });
    }
  }
  return found;
}

/** The moments that stand on their own, best first taken, none overlapping, in order of time. */
export function findHighlights(sentences: readonly SaidSentence[], niche?: string): ClipsAnalysisHighlight[] {
  const spokenSec = sentences.reduce((sum, { start, end }) => sum + end - start, 0);
  const most = Math.min(MOST_CLIPS, Math.ceil(spokenSec / SECONDS_A_CLIP) + 1);
  const taken: Candidate[] = [];
  for (const candidate of candidates(sentences).sort((a, b) => b.score - a.score)) {
    if (taken.length === most || (taken.length > 0 && candidate.score < LEAST_SCORE)) break;
    if (taken.every(({ from, to }) => candidate.to <= from || candidate.from >= to)) taken.push(candidate);
  }
  return taken
    .sort((a, b) => a.from - b.from)
    .map(({ from, to, score }) => {
      const said = sentences.slice(from, to);
      const [first, last] = [said[0], said.at(-1)];
      const before = sentences[from - 1]?.end ?? 0;
      const after = sentences[to]?.start ?? Number.POSITIVE_INFINITY;
      const start = first?.start ?? 0;
      const end = last?.end ?? 0;
      return {
        start: roundMs(Math.max(start - LEAD_SEC, Math.min(start, before), 0)),
        end: roundMs(Math.min(end + TAIL_SEC, Math.max(end, after))),
        score: Math.floor(score),
        reason: describeClip(said, niche),
        title: titleFor(said),
      };
    });
}
