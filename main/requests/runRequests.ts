/*
 * Lets the page stop a render, a follow or a face scan, and ask how an earlier job ended. Follow
 * and face scan tokens are turned into run ids, so the three cancellations meet in
 * runs.cancelRender.
 */
import { faceScanRunId, isFaceScanToken } from '../../shared/street/faceScan.ts';
import { followRunId, isFollowToken } from '../../shared/street/follow.ts';
import type { RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

export function runRequests({
  runs,
  multicam,
  jobEndings,
}: Pick<HostServices, 'runs' | 'multicam' | 'jobEndings'>) {
  return {
    cancelRender(_, runId) {
      if (typeof runId !== 'string') return;
      // The next analysis may have the work folder at once, while this engine is still stopping.
      multicam.claims.release(runId);
      runs.cancelRender(runId);
    },
    runEnding(_, jobId) {
      if (typeof jobId !== 'string') return null;
      // The job endings are asked first, and their yes outweighs what the runs say.
      const ending = jobEndings.finishedEarlier(jobId) ? 'done' : runs.endingOf(jobId);
      // Reached only when neither source knows an ending.
      if (!ending) runs.givenUp.add(jobId);
      return ending;
    },
    cancelFollow(_, token) {
      if (isFollowToken(token)) runs.cancelRender(followRunId(token));
    },
    cancelFaceScan(_, token) {
      if (isFaceScanToken(token)) runs.cancelRender(faceScanRunId(token));
    },
  } satisfies Partial<RequestHandlers>;
}
