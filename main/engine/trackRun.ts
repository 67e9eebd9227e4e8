import type { DesktopApp } from '../../desktop/types.ts';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import { getLogger } from '../logging/logger.ts';
import { deviceProbes, gatherDeviceFacts } from '../timing/deviceFacts.ts';
import { type KnownStream, type MediaFacts, mediaFactsFor } from '../timing/mediaFacts.ts';
import { timingDir } from '../timing/timingDir.ts';
import type { TimingMode } from '../timing/timingRecord.ts';
import { type TrackedSender, trackJobTiming } from '../timing/trackJobTiming.ts';

export interface TrackedRun {
  runId: string;
  mode: TimingMode;
  send: (event: EngineEvent) => void;
  source: string;
  media?: Pick<MediaFacts, 'processedSec' | 'sourceSec'>;
  /** What the stream probes already hold of the source. */
  stream?: KnownStream | null;
}

/** Wraps a run's sender with its timing record, facts about the source and the machine included. */
export function trackRun(
  app: DesktopApp,
  { runId, mode, send, source, media, stream }: TrackedRun,
): TrackedSender {
  const tracked = trackJobTiming({
    runId,
    mode,
    send,
    folder: timingDir(app),
    log: getLogger('timing'),
    context: { media: mediaFactsFor(source, media, stream) },
  });
  gatherDeviceFacts(deviceProbes(app)).then(
    (device) => tracked.setContext({ device }),
    () => {},
  );
  return tracked;
}
