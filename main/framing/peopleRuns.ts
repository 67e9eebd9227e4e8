/*
 * Turns a request about the people in a video into one engine pass and a parsed result. Both
 * runners describe their job and hand it to the shared cancel check, which either skips the pass
 * or lets it run in a temporary work folder. A skipped or failed pass comes back as null, and the
 * parsers receive that null as well.
 */
import type { FaceScan, FaceScanRequest, FollowRequest, FollowResult } from '../../shared/records/people.ts';
import { parseFaceScan } from '../../shared/street/faceScan.ts';
import { parseFollowResult } from '../../shared/street/follow.ts';
import type { RunPass } from '../engine/runPass.ts';
import type { Runs } from '../engine/runs.ts';
import type { Logger } from '../logging/logger.ts';
import { type FreePass, passResult, placeholderApi } from './passResult.ts';

export interface Engine {
  runs: Runs;
  runPass: RunPass;
}

interface PeopleRun<Request> {
  path: string;
  request: Request;
  runId: string;
  log: Logger;
}

/** A cancel may have come while the request waited for its lane. */
export async function unlessCancelled({ runs, runPass }: Engine, pass: FreePass): Promise<unknown> {
  try {
    // The await keeps the cancel mark in place until the pass has ended; without it, the finally
    // block would run as soon as the pass began.
    return runs.cancelled.has(pass.runId) ? null : await passResult(runPass, pass);
  } finally {
    // Cleared on every way out, so that a later run with the same id isn't skipped.
    runs.cancelled.delete(pass.runId);
  }
}

export async function runFollow(
  engine: Engine,
  { path, request, ...run }: PeopleRun<FollowRequest>,
): Promise<FollowResult | null> {
  const result = await unlessCancelled(engine, {
    ...{ ...run, pass: 'follow', title: 'follow' },
    jobIn: (outputDir) => ({
      mode: 'edit',
      input: path,
      outputDir,
      api: placeholderApi('follow'),
      follow: request,
    }),
  });
  return parseFollowResult(result);
}

export async function runFaceScan(
  engine: Engine,
  { path, request, ...run }: PeopleRun<FaceScanRequest>,
  onProgress: (pct: number) => void,
): Promise<FaceScan | null> {
  const result = await unlessCancelled(engine, {
    ...{ ...run, pass: 'facescan', title: 'face scan' },
    jobIn: (outputDir) => ({
      mode: 'edit',
      input: path,
      outputDir,
      api: placeholderApi('facescan'),
      faceScan: request,
    }),
    onEvent(event) {
      // Progress of other stages, and a percentage that is missing or NaN, is not passed on.
      if (event.type === 'stage' && event.stage === 'facescan' && Number.isFinite(event.pct))
        onProgress(event.pct);
    },
  });
  return parseFaceScan(result);
}
