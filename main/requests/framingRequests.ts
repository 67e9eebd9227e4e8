import type { ReframeTimeline } from '../../shared/records/framing.ts';
import { faceScanRunId, isFaceScanToken, parseFaceScanRequest } from '../../shared/street/faceScan.ts';
import { followRunId, isFollowToken, parseFollowRequest } from '../../shared/street/follow.ts';
import { runFaceScan, runFollow } from '../framing/peopleRuns.ts';
import { createReframeLane, queueReframePreview } from '../framing/queueReframePreview.ts';
import { reframeRequest } from '../framing/reframeRequest.ts';
import { runReframePreview } from '../framing/runReframePreview.ts';
import { createSlots } from '../lanes/slots.ts';
import { getLogger } from '../logging/logger.ts';
import { isSafeLocalInput } from '../paths/guards.ts';
import type { RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

export function framingRequests({ engine }: { engine: Pick<HostServices['engine'], 'runs' | 'runPass'> }) {
  const log = getLogger('reframe');
  const reframeLane = createReframeLane<ReframeTimeline>();
  const followSlots = createSlots(1);
  const faceScanSlots = createSlots(1);

  return {
    previewReframe(_, path, words, trim, maxPeople, punch, options) {
      if (!isSafeLocalInput(path) || !Array.isArray(words)) return null;
      const request = reframeRequest(path, trim, maxPeople, punch, options);
      return queueReframePreview(
        reframeLane,
        request,
        () => runReframePreview(engine, request, words, log),
        (count) => log.info(`reframe preview: dropped ${count} stale queued preview(s)`),
      );
    },
    followPerson(_, path, asked, token) {
      const request = parseFollowRequest(asked);
      if (!isSafeLocalInput(path) || !isFollowToken(token) || !request) return null;
      return followSlots.run(() => runFollow(engine, { path, request, runId: followRunId(token), log }));
    },
    scanFaces({ send }, path, asked, token) {
      const request = parseFaceScanRequest(asked);
      if (!isSafeLocalInput(path) || !isFaceScanToken(token) || !request) return null;
      const onProgress = (pct: number): void => void send('onStreetProgress', { path, phase: 'faces', pct });
      return faceScanSlots.run(() =>
        runFaceScan(engine, { path, request, runId: faceScanRunId(token), log }, onProgress),
      );
    },
  } satisfies Partial<RequestHandlers>;
}
