import { writeFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { withMark } from '../../shared/caption/punctuation.ts';
import { NICHE_MAX } from '../../shared/clips/clipsLimits.ts';
import { isClipsWord } from '../../shared/clips/isClipsWord.ts';
import { NOTHING_LEFT } from '../../shared/clips/nothingLeft.ts';
import { isStr } from '../../shared/general/typeGuards.ts';
import { stretch } from '../../shared/job/jobFields.ts';
import type { Niche } from '../../shared/records/clipsProject.ts';
import type { ClipsAnalysis } from '../../shared/records/renderJob.ts';
import { roundMs, type Span, secondsOf } from '../../shared/records/time.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { breaksOff } from '../ffmpeg/breaksOff.ts';
import { createFfmpeg } from '../ffmpeg/ffmpeg.ts';
import { findHighlights } from '../highlights/findHighlights.ts';
import { type Loudness, loudnessOf } from '../highlights/loudness.ts';
import { detectNiche, nicheWords } from '../highlights/niches.ts';
import { saidSentences } from '../highlights/saidSentences.ts';
import { sentencesIn } from '../highlights/sentencesIn.ts';
import { type Pass, type PassContext, PassError } from '../protocol/pass.ts';
import { readSound } from '../speech/readSound.ts';
import { type Sound, transcribe } from '../speech/transcribe.ts';
import { unheard } from '../speech/unheard.ts';
import { findVoices } from '../voices/findVoices.ts';
import { createVoicePrints, STEPS_A_SECOND } from '../voices/voicePrints.ts';

interface ClipsJob {
  input: string;
  /** A transcript that has been made, and paid, before; perhaps of another search range. */
  words: TranscriptWord[];
  region: Span | null;
  niche: Niche | null;
  /** The clips that earlier searches found; this one is for others. */
  shown: Span[];
}

function readJob({ input, words, region, niche, shown }: Record<string, unknown>): ClipsJob {
  if (!isStr(input) || !input) throw new PassError('probe', 'The job of this run names no recording.');
  const text = isStr(niche) ? niche.trim().slice(0, NICHE_MAX) : '';
  return {
    input,
    words: Array.isArray(words) ? words.filter(isClipsWord) : [],
    region: stretch(region) ?? null,
    niche: text ? { text, source: 'user' } : null,
    shown: Array.isArray(shown) ? shown.flatMap((span) => stretch(span) ?? []) : [],
  };
}

/** The transcript so far is sent again when it has grown by a quarter: every time would be megabytes for hours of talk. */
const GROWTH = 1.25;
/** A sentence that the search range cuts is heard so far beyond it. */
const MARGIN_SEC = 10;

const bestMoments = (
  words: readonly TranscriptWord[],
  { niche, shown }: ClipsJob,
  loudness: Loudness | null,
) => {
  // One that was only guessed from the words would favour what is said about the subject anyway.
  const sentences = saidSentences(words, niche ? nicheWords(niche) : new Set(), loudness);
  return findHighlights(sentences, { niche: niche?.text, shown });
};

/** The page's edits name words by their text, so the transcript goes back as it came, with marks beside the text. */
const spokenIn = (words: readonly TranscriptWord[], span: Span): TranscriptWord[] =>
  sentencesIn(words.map(withMark), span);

/** From the first to the last moment of the search range and of the transcript that came with the job. */
const hullOf = (span: Span, words: readonly Span[], durationSec: number): Span => ({
  start: Math.min(span.start, words[0]?.start ?? span.start),
  end: Math.min(durationSec, Math.max(span.end, words.at(-1)?.end ?? 0)),
});

const withMargins = ({ start, end }: Span, known: readonly Span[], durationSec: number): Span => ({
  start: Math.max(start - MARGIN_SEC, known.findLast((word) => word.end <= start)?.end ?? 0),
  end: Math.min(end + MARGIN_SEC, known.find((word) => word.start >= end)?.start ?? durationSec),
});

/**
 * The job's words together with what is said where they tell nothing, and how loud it is. All words get their speakers
 * anew, those outside the search range too, so that one label is one person throughout.
 */
async function hear(context: PassContext, job: ClipsJob, sound: Sound, durationSec: number) {
  const { emit, signal, budget, workFolder } = context;
  const ffmpeg = createFfmpeg(context);
  const missing = unheard(job.words, sound.span).map((span) => withMargins(span, job.words, durationSec));
  const whole = hullOf(hullOf(sound.span, missing, durationSec), job.words, durationSec);
  const prints = createVoicePrints(whole);
  const loudness = loudnessOf(prints.levels, STEPS_A_SECOND, whole.start);
  // A first search hears the whole range, so that one decoding serves words, voices and loudness.
  const isFirst = job.words.length === 0;
  if (!isFirst) await readSound({ ...sound, span: whole }, ffmpeg, signal, prints.take);

  emit.stage('transcribe', 0.05, "listening to what's said");
  let known = job.words;
  const joined = (heard: readonly TranscriptWord[]) =>
    [...known, ...sentencesIn(heard, sound.span)].sort((a, b) => a.start - b.start);
  let sent = 1;
  for (const [index, span] of missing.entries()) {
    const onProgress = (heard: number, transcript: () => TranscriptWord[]): void => {
      const heardSec = secondsOf(missing.slice(0, index)) + heard * secondsOf([span]);
      emit.stage('transcribe', 0.05 + (0.87 * heardSec) / secondsOf(missing), "listening to what's said");
      const told = transcript();
      if (known.length + told.length < sent * GROWTH) return;
      sent = known.length + told.length;
      const words = joined(told);
      emit.words(words);
      emit.partial(bestMoments(spokenIn(words, sound.span), job, loudness));
    };
    const onSamples = isFirst ? prints.take : undefined;
    const options = { ffmpeg, signal, threads: budget.threads, workFolder, onProgress, onSamples };
    known = joined(await transcribe({ ...sound, span }, options));
  }
  return { words: findVoices(known, prints, whole.start), loudness };
}

/** Pass "all" of Clips: a recording's transcript and its best moments. */
export const clips: Pass = async (context) => {
  const { emit, workFolder } = context;
  const job = readJob(context.job);
  const ffmpeg = createFfmpeg(context);
  emit.stage('probe', 0.01, 'reading the recording');
  const media = await ffmpeg.probe(job.input);
  const { durationSec, audio } = media;
  if (!audio && job.words.length === 0)
    throw new PassError('audio', 'This recording has no sound, so there is nothing said to find clips in.');
  const region = job.region ?? { start: 0, end: durationSec };
  const span = { start: region.start, end: Math.min(region.end, durationSec) };
  if (span.end <= span.start)
    throw new PassError('probe', 'The search range lies after the end of the recording.');
  const where = job.region ? 'the search range' : 'this recording';
  // Of a truncated file only the beginning would be searched, at the price of all that it tells to hold.
  if (await breaksOff(ffmpeg, job.input, media, span))
    throw new PassError(
      'probe',
      `The file breaks off before the end of ${where}: it may be damaged. Choose a range that plays.`,
    );

  emit.stage('audio', 0.02, 'reading the sound');
  const { words, loudness } = audio
    ? await hear(context, job, { path: job.input, stream: audio.index, span }, durationSec)
    : { words: job.words, loudness: null };
  emit.words(words);
  const said = spokenIn(words, span);
  if (said.length === 0)
    throw new PassError('transcribe', `Nothing is said in ${where}, so there are no clips to find.`);

  emit.stage('highlights', 0.93, 'finding the best moments');
  const highlights = bestMoments(said, job, loudness);
  if (highlights.length === 0) throw new PassError(NOTHING_LEFT, `No other moments stand out in ${where}.`);
  const niche = job.niche ?? detectNiche(said.map(({ text }) => text).join(' '));
  emit.stage('refine', 0.98, 'polishing each clip');
  // The room after the last word may reach beyond the recording.
  const inside = highlights.map((highlight) => ({
    ...highlight,
    end: roundMs(Math.min(highlight.end, durationSec)),
  }));
  // One part: the labels hold for the whole transcript, and borders that the page knows from before must go.
  const analysis: ClipsAnalysis = { highlights: inside, words, parts: [0], ...(niche && { niche }) };
  // The folder is shared with earlier analyses of this recording, whose result the page may still be reading.
  const file = resolve(workFolder, `clips-analysis-${process.pid}.json`);
  await writeFile(file, JSON.stringify(analysis), { mode: 0o600 });
  return { outputs: [file] };
};
