import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isPeopleCap } from '../../shared/framing/peopleCap.ts';
import { DEFAULT_PUNCH_RHYTHM } from '../../shared/framing/punchRhythm.ts';
import { isNum, isRec, isStr } from '../../shared/general/typeGuards.ts';
import type { PunchRhythm } from '../../shared/records/framing.ts';
import { parseWord } from '../../shared/records/preview.ts';
import { roundMs, type Span } from '../../shared/records/time.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { parseFaceScanRequest } from '../../shared/street/faceScan.ts';
import { parseFollowRequest } from '../../shared/street/follow.ts';
import { type ProbedSource, probeSource } from '../compose/plan/probeSource.ts';
import { createFfmpeg } from '../ffmpeg/ffmpeg.ts';
import { followClick } from '../follow/followClick.ts';
import { frameSource } from '../framing/frameSource.ts';
import { type Pass, type PassContext, PassError, type PassResult } from '../protocol/pass.ts';
import { cachedScan } from '../scan/cachedScan.ts';
import { faceTracks } from '../scan/faceTracks.ts';

async function openSource(context: PassContext, stage: string, message: string) {
  const { job, emit, budget, cacheFolder, signal } = context;
  if (!isStr(job.input)) throw new PassError('probe', 'The job of this run names no video.');
  const ffmpeg = createFfmpeg(context);
  const source = await probeSource(job.input, ffmpeg, cacheFolder);
  const onProgress = (done: number): void => emit.stage(stage, done, message);
  onProgress(0);
  return { source, options: { ffmpeg, signal, threads: budget.threads, cache: cacheFolder, onProgress } };
}

async function answer({ workFolder }: PassContext, name: string, result: unknown): Promise<PassResult> {
  const file = join(workFolder, name);
  await writeFile(file, JSON.stringify(result));
  return { outputs: [file] };
}

/** The part of the source that was asked for, or all of it. */
function stretchOf({ media }: ProbedSource, asked: unknown): Span {
  const { start, end } = isRec(asked) ? asked : {};
  const stretch = {
    start: roundMs(Math.max(0, isNum(start) ? start : 0)),
    end: roundMs(Math.min(media.durationSec, isNum(end) ? end : media.durationSec)),
  };
  if (stretch.end <= stretch.start)
    throw new PassError('probe', 'The video has no picture in the part that was asked for.');
  return stretch;
}

/** Framing needs no word in particular, so one that can't be read is left out. */
const wordsOf = (words: unknown): TranscriptWord[] =>
  (Array.isArray(words) ? words : []).flatMap((raw) => {
    const read = parseWord(raw);
    return read ? [{ ...read, text: read.word }] : [];
  });

/** The host passes the page's record on unread: a field of the wrong kind takes its default. */
function rhythmOf(punch: unknown): PunchRhythm | undefined {
  if (!isRec(punch) || punch.enabled === false) return undefined;
  const fields = Object.entries(DEFAULT_PUNCH_RHYTHM).map(([name, usual]) => {
    const given = punch[name];
    return [name, typeof given === typeof usual && (!isNum(given) || given >= 0) ? given : usual];
  });
  return Object.fromEntries(fields) as PunchRhythm;
}

/** Pass "reframe": the followed framing of a clip, in source seconds. */
export const reframe: Pass = async (context) => {
  const { job } = context;
  const { source, options } = await openSource(context, 'reframe', 'framing the picture');
  const wish = {
    words: wordsOf(job.words),
    speakerParts: Array.isArray(job.speakerParts) ? job.speakerParts.filter(isNum) : [],
    maxPeople: isPeopleCap(job.maxPeople) ? job.maxPeople : null,
    rhythm: rhythmOf(job.streetPunch),
  };
  return answer(
    context,
    'reframe.json',
    await frameSource(source, [stretchOf(source, job.trim)], wish, options),
  );
};

/** Pass "facescan": the people in the first part of an interview, and where their faces are. */
export const facescan: Pass = async (context) => {
  const request = parseFaceScanRequest(context.job.faceScan);
  if (!request) throw new PassError('probe', 'The job of this run holds no face scan.');
  const { source, options } = await openSource(context, 'facescan', 'looking for faces');
  const scan = await cachedScan(source, [stretchOf(source, request)], options);
  options.onProgress(1);
  return answer(context, 'facescan.json', faceTracks(scan, request.maxPeople));
};

/** Pass "follow": one person, from a click both ways. */
export const follow: Pass = async (context) => {
  const request = parseFollowRequest(context.job.follow);
  if (!request) throw new PassError('probe', 'The job of this run holds no click to follow.');
  const { source, options } = await openSource(context, 'reframe', 'following the person');
  return answer(context, 'follow.json', await followClick(source, request, options));
};
