/*
 * Answers the page's framing requests by running engine passes in lanes. Each handler checks its
 * arguments first and answers null for bad ones, before a lane is entered. Previews share a lane
 * that can drop stale entries, while follows and face scans have one slot each and so queue only
 * behind their own kind. All of them are tied to the page that asked, and its leaving cancels the
 * run by id.
 */
import type { DesktopWindow } from '../../desktop/types.ts';
import type { ReframeTimeline } from '../../shared/records/framing.ts';
import { reframeRunId } from '../../shared/records/preview.ts';
import { faceScanRunId, isFaceScanToken, parseFaceScanRequest } from '../../shared/street/faceScan.ts';
import { followRunId, isFollowToken, parseFollowRequest } from '../../shared/street/follow.ts';
import { runFaceScan, runFollow } from '../framing/peopleRuns.ts';
import { createReframeLane, queueReframePreview } from '../framing/queueReframePreview.ts';
import { reframeRequest } from '../framing/reframeRequest.ts';
import { runReframePreview } from '../framing/runReframePreview.ts';
import { createSlots, type Slots } from '../lanes/slots.ts';
import { getLogger } from '../logging/logger.ts';
import { isSafeLocalInput } from '../paths/guards.ts';
import type { RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';
import { whilePageStays } from './whilePageStays.ts';

export function framingRequests({ engine }: { engine: Pick<HostServices['engine'], 'runs' | 'runPass'> }) {
  const log = getLogger('reframe');
  // Made once and used by the handlers for every window, so requests of different windows queue
  // together.
  const reframeLane = createReframeLane<ReframeTimeline>();
  const followSlots = createSlots(1);
  const faceScanSlots = createSlots(1);
  // The watch on the page surrounds the wait for a slot as well as the work, so a run that is
  // still queued is cancelled too when the page goes.
  const inLane = <T>(
    lane: Slots,
    window: DesktopWindow,
    runId: string,
    work: (runId: string) => Promise<T>,
  ) =>
    whilePageStays(
      window,
      () => engine.runs.cancelRender(runId),
      () => lane.run(() => work(runId)),
    );

  return {
    async previewReframe({ window }, path, words, trim, maxPeople, punch, options) {
      if (!isSafeLocalInput(path) || !Array.isArray(words)) return null;
      const request = reframeRequest(path, trim, maxPeople, punch, options);
      // A request without a run name has no id to cancel, so leaving does nothing for it.
      const leave = () => request.run && engine.runs.cancelRender(reframeRunId(request.run));
      return whilePageStays(window, leave, () =>
        queueReframePreview(
          reframeLane,
          request,
          () => runReframePreview(engine, request, words, log),
          (count) => log.info(`reframe preview: dropped ${count} stale queued preview(s)`),
        ),
      );
    },
    followPerson({ window }, path, asked, token) {
      const request = parseFollowRequest(asked);
      // The token becomes part of the run id, so it is checked before the id is built.
      if (!isSafeLocalInput(path) || !isFollowToken(token) || !request) return null;
      return inLane(followSlots, window, followRunId(token), (runId) =>
        runFollow(engine, { path, request, runId, log }),
      );
    },
    scanFaces({ window, send }, path, asked, token) {
      const request = parseFaceScanRequest(asked);
      if (!isSafeLocalInput(path) || !isFaceScanToken(token) || !request) return null;
      // The path goes along with the progress, so the page can tell which file it belongs to.
      const onProgress = (pct: number): void => void send('onStreetProgress', { path, phase: 'faces', pct });
      return inLane(faceScanSlots, window, faceScanRunId(token), (runId) =>
        runFaceScan(engine, { path, request, runId, log }, onProgress),
      );
    },
  } satisfies Partial<RequestHandlers>;
}
