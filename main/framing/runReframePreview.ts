/*
 * Builds the job for one reframe preview and runs it through the cancel check shared with the
 * people passes. The request decides which optional fields the job carries, and the words travel
 * in a file of their own beside it.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isNum, isRec } from '../../shared/general/typeGuards.ts';
import type { ReframeTimeline } from '../../shared/records/framing.ts';
import { reframeRunId } from '../../shared/records/preview.ts';
import type { Logger } from '../logging/logger.ts';
import { placeholderApi } from './passResult.ts';
import { type Engine, unlessCancelled } from './peopleRuns.ts';
import type { ReframeRequest } from './reframeRequest.ts';

/**
 * Numbers the requests that bring no run name: the first gets "1", the next "2".
 */
let reframePreviewGen = 0;

/**
 * Speaker numbers stay for punch or speaker labels, their confidence for punch alone. With punch,
 * speaker 1 at 1.2 keeps the speaker but loses the confidence, which must lie from 0 to 1.
 */
const wordsForReframeJob = (words: readonly unknown[], { punch, speakers }: ReframeRequest) =>
  words.filter(isRec).map(({ word, start, end, speaker, speakerConf }) => ({
    ...{ word, start, end },
    ...((punch || speakers) && Number.isInteger(speaker) && { speaker }),
    ...(punch && isNum(speakerConf) && speakerConf >= 0 && speakerConf <= 1 && { speakerConf }),
  }));

/**
 * An absent option adds no key at all. Speakers with null parts still set speakerLabels, just
 * without speakerParts.
 */
const reframePreviewJob = (
  { path, trim, maxPeople, punch, speakers }: ReframeRequest,
  outputDir: string,
  wordsPath: string,
) => ({
  ...{ mode: 'edit', input: path, outputDir, wordsPath, api: placeholderApi('preview') },
  // Whatever the user chose: the page derives "Lock on" from it, so that switching needs no new pass.
  trackingMode: 'follow',
  ...(trim && { trim }),
  ...(maxPeople && { maxPeople }),
  ...(punch && { streetPunch: punch }),
  ...(speakers && { speakerLabels: true }),
  ...(speakers?.parts && { speakerParts: speakers.parts }),
});

/** One pass "reframe". Its timeline is handed on unchecked, since the page checks it; null for every failure. */
export const runReframePreview = (
  engine: Engine,
  request: ReframeRequest,
  words: readonly unknown[],
  log: Logger,
) =>
  unlessCancelled(engine, {
    pass: 'reframe',
    runId: reframeRunId(request.run ?? String(++reframePreviewGen)),
    title: 'reframe preview',
    log,
    // Called once the work folder exists and before the engine starts. The write is synchronous,
    // so the words are complete by then and no await lets a cancel slip in between.
    jobIn(workdir) {
      const wordsPath = join(workdir, 'words.json');
      writeFileSync(wordsPath, JSON.stringify(wordsForReframeJob(words, request)));
      return reframePreviewJob(request, workdir, wordsPath);
    },
  }) as Promise<ReframeTimeline | null>;
