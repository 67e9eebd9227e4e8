/*
 * Connects the page's media requests to the media service, which gets the page's values as they
 * came. The handlers keep no state of their own.
 */
import { bounded } from '../../shared/general/bounded.ts';
import { isStr } from '../../shared/general/typeGuards.ts';
import { progressSender } from '../engine/progressSender.ts';
import { fileVersion } from '../media/fileVersion.ts';
import { STAT_LIMIT_MS } from '../projects/files/mediaStats.ts';
import type { RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

export function mediaRequests({ app, media }: Pick<HostServices, 'app' | 'media'>) {
  return {
    probeDuration: (_, path, options) => media.probeDuration(path, options),
    // The lookup is given a time limit with null as its fallback, the same answer that a path
    // which is not a string gets.
    fileVersion: (_, path) => (isStr(path) ? bounded(fileVersion(path), STAT_LIMIT_MS, null) : null),
    firstFrame: (_, path) => media.firstFrame(path),
    clipsProbeStream: (_, path) => media.streams.probe(path),
    probeWasLate: (_, path) => media.probeWasLate(path),
    // Needs the asker, unlike its neighbours, because progress goes to the window that asked.
    clipsMakeProxy: (asker, source, hash, durationSec, forceReencode, videoNative) =>
      media.proxies.make({
        source,
        hash,
        durationSec,
        forceReencode,
        videoNative,
        send: progressSender(app, asker),
      }),
    // Takes the hash before the source, the reverse of the order in clipsMakeProxy.
    clipsProxyPath: (_, hash, source) => media.proxies.proxyPathFor(hash, source),
    // The hash alone names the work to stop, so it must be the one given to clipsMakeProxy.
    clipsCancelProxy: (_, hash) => media.proxies.cancelProxy(hash),
    mediaUrl: (_, path, bust) => media.scheme.mediaUrl(path, bust),
    timelineFilmstrip: (_, request) => media.filmstripSheet(request),
    timelineWaveform: (_, path) => media.waveformSummary(path),
    timelineOnsetEnvelope: (_, path) => media.onsetEnvelope(path),
  } satisfies Partial<RequestHandlers>;
}
