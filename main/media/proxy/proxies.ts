import { dirname, join } from 'node:path';
import type { DesktopApp } from '../../../desktop/types.ts';
import { isAppError } from '../../../shared/errors/appError.ts';
import { isStr } from '../../../shared/general/typeGuards.ts';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import { trackRun } from '../../engine/trackRun.ts';
import { freeBytes, resolveCacheDir } from '../../engine/workFolders.ts';
import { getLogger } from '../../logging/logger.ts';
import { isContentHash, isSafeLocalInput } from '../../paths/guards.ts';
import type { DriveAnswers } from '../drives/driveWatch.ts';
import { fileVersion } from '../fileVersion.ts';
import type { StreamProbe } from '../probes/streamProbe.ts';
import { failureText, type MediaTools } from '../tools/mediaTools.ts';
import { diskShortfall, estimatedProxyBytes } from './diskRoom.ts';
import type { Hardware } from './hardware.ts';
import { makeProxy, type ProxyAttempt } from './makeProxy.ts';

/** Where proxies lie below a cache root. */
export const PROXY_SUB_PATH = 'clips-projects/proxies';

interface ProxyRequest {
  source: unknown;
  hash: unknown;
  durationSec: unknown;
  forceReencode: unknown;
  videoNative: unknown;
  send: (event: EngineEvent) => void;
}

export interface Proxies {
  /** Answers the proxy's path once it is whole; until then it grows there. */
  make(request: ProxyRequest): Promise<string>;
  /** Where the proxy of a recording lies or will lie. */
  proxyPathFor(hash: unknown, source?: unknown): string;
  cancelProxy(hash: unknown): void;
  cancelAllProxies(): void;
}

interface Build {
  /** What was asked for: the same recording may need another proxy after its player failed. */
  wish: string;
  stop: AbortController;
  answer: Promise<string>;
}

interface Services {
  app: DesktopApp;
  tools: MediaTools;
  hardware: Hardware;
  streams: Pick<StreamProbe, 'probe'>;
  driveAnswers: DriveAnswers;
}

const seconds = (ms: number): string => (ms / 1000).toFixed(1);

function logAttempt({ accel, ok, wallMs, bench }: ProxyAttempt, src: string): void {
  const cpu = bench ? ` cpu=${(bench.utime + bench.stime).toFixed(1)}s` : '';
  const outcome = ok ? 'ok' : 'failed';
  getLogger('timing').info(`proxy tier=${accel} ${outcome} wall=${seconds(wallMs)}s${cpu}`, { src });
}

const noRoomMessage = (shortfall: number): string =>
  `Not enough disk space to prepare a preview — free about ${(shortfall / 2 ** 30).toFixed(1)} GB on that drive ` +
  'and try again. (LMX-CLIPS-6005)';

export function createProxies({ app, tools, hardware, streams, driveAnswers }: Services): Proxies {
  const log = getLogger('clips');
  const builds = new Map<string, Build>();
  /** Proxies that this run of the host finished: an unfinished one can't be told by its file. */
  const finished = new Map<string, { wish: string; version: string | null }>();

  const proxyPathFor: Proxies['proxyPathFor'] = (hash, source) => {
    if (!isContentHash(hash)) throw new Error('invalid proxy hash');
    const path = typeof source === 'string' ? source : '';
    return join(resolveCacheDir(path, app.path('userData'), PROXY_SUB_PATH), `${hash}.mp4`);
  };

  /** The text that the page gets; what went wrong is logged here. */
  const failureOf = (error: unknown, signal: AbortSignal, src: string): string => {
    const told = isAppError(error);
    const code = told ? error.code : 'LMX-CLIPS-6004';
    const text = failureText(told ? error.cause : error, 1000);
    if (!signal.aborted) log.error(`[${code}] proxy failed`, { src, error: text.slice(-500) });
    return told ? error.message : `${text} (${code})`;
  };

  const build = async (request: ProxyRequest, runId: string, wish: string, signal: AbortSignal) => {
    const { forceReencode, videoNative } = request;
    const source = request.source as string;
    const durationSec = Number.isFinite(request.durationSec) ? (request.durationSec as number) : 0;
    const output = proxyPathFor(request.hash, source);
    const done = finished.get(output);
    if (done && done.wish === wish && done.version === (await fileVersion(output))) {
      request.send({ type: 'done', runId, outputs: [output] });
      return output;
    }

    const known = (await streams.probe(source)) ?? undefined;
    const send = trackRun(app, {
      runId,
      mode: 'proxy',
      send: request.send,
      source,
      media: { processedSec: durationSec, sourceSec: durationSec },
      stream: known,
    });
    send.setContext({ verdict: videoNative ? 'native-video-only' : 'proxy' });
    const fail = (message: string): never => {
      if (!signal.aborted) send({ type: 'error', runId, stage: 'proxy', message });
      throw new Error(message);
    };
    const shortfall = diskShortfall(freeBytes(dirname(output)), estimatedProxyBytes(durationSec));
    if (shortfall > 0) {
      log.error('[LMX-CLIPS-6005] proxy refused, disk full', { src: source, shortfall });
      return fail(noRoomMessage(shortfall));
    }
    try {
      await makeProxy(tools, hardware, {
        source,
        output,
        durationSec,
        forceReencode: Boolean(forceReencode),
        videoNative: Boolean(videoNative),
        known,
        signal,
        onProgress: (pct) =>
          send({ type: 'stage', runId, stage: 'proxy', pct, message: 'preparing preview' }),
        onAttempt(attempt) {
          logAttempt(attempt, source);
          if (attempt.ok) send.setContext({ proxyTier: attempt.accel });
        },
      });
    } catch (error) {
      return fail(failureOf(error, signal, source));
    }
    finished.set(output, { wish, version: await fileVersion(output) });
    send({ type: 'done', runId, outputs: [output] });
    return output;
  };

  const cancel = (runId: string): void => builds.get(runId)?.stop.abort(new Error('cancelled'));

  return {
    proxyPathFor,
    async make(request) {
      const { hash, source, forceReencode, videoNative } = request;
      if (!isContentHash(hash)) throw new Error('invalid proxy hash');
      if (!isStr(source)) throw new Error('invalid proxy source');
      const runId = `proxy-${hash}`;
      const wish = `${source} ${Boolean(forceReencode)} ${Boolean(videoNative)}`;
      const earlier = builds.get(runId);
      if (earlier?.wish === wish && !earlier.stop.signal.aborted) return earlier.answer;

      cancel(runId);
      const stop = new AbortController();
      const start = async () => {
        // Two encoders at one file would leave a mixture of both.
        await earlier?.answer.catch(() => {});
        if (!(await driveAnswers(source)) || !isSafeLocalInput(source))
          throw new Error('invalid proxy source');
        return build(request, runId, wish, stop.signal);
      };
      const own: Build = { wish, stop, answer: start() };
      builds.set(runId, own);
      try {
        return await own.answer;
      } finally {
        if (builds.get(runId) === own) builds.delete(runId);
      }
    },
    cancelProxy(hash) {
      if (isContentHash(hash)) cancel(`proxy-${hash}`);
    },
    cancelAllProxies() {
      for (const runId of builds.keys()) cancel(runId);
    },
  };
}
