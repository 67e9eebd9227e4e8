import { lumvex } from '../../../bridge/client.ts';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import { rlog } from '../../lib/log/rlog.ts';
import { diskProblem } from '../../lib/media/diskProblem.ts';
import { isMediaGone } from '../../lib/media/isMediaGone.ts';
import { runningPct } from '../../lib/runs/batch.ts';
import type { GetClips, SetClips } from './clipsState.ts';
import { openEpoch } from './epochs.ts';

/** The player starts on a proxy that is still being made once this much of it is there. */
const EARLY_PREVIEW_SEC = 10;

export interface ProxyOperations {
  /** Makes the proxy that the open recording needs, unless it has one. */
  ensureProxy(): Promise<void>;
  /** The player failed: the recording is gone, or it needs a proxy. */
  playbackFailed(): Promise<void>;
  /** Plays a recording that was gone, if it is back. */
  lookForSource(): Promise<void>;
  /** For a player that can't decode what the probe allowed; tried once for each recording. */
  forceProxyReencode(): Promise<void>;
  /** For a recording that stutters; it plays on until its proxy is whole. */
  demoteToProxy(): Promise<void>;
  /** Points the player at as much of the growing proxy as there is now. */
  refreshPreview(): Promise<void>;
  cancelProxy(): void;
  onProxyEvent(event: EngineEvent): void;
}

export function proxyOperations(set: SetClips, get: GetClips): ProxyOperations {
  /** The proxy that is being made, with or without its progress shown. */
  let making: object | null = null;
  let isRefreshing = false;

  /** A failure leaves the review without a player, or with the one it has. */
  async function makeProxy({ force = false, keepVideo = false } = {}): Promise<void> {
    const { sourcePath, hash, durationSec, previewLoadedSec } = get();
    if (!sourcePath || !hash) return;
    // What an earlier attempt left is written anew now, and is no whole recording to play meanwhile.
    if (previewLoadedSec > 0 && previewLoadedSec < durationSec) set({ mediaUrl: null });
    const own = {};
    making = own;
    set({ proxyProblem: null });
    if (!keepVideo) set({ proxyPct: 0, proxyReadySec: 0, previewLoadedSec: 0 });
    try {
      const proxyPath = await lumvex().clipsMakeProxy(sourcePath, hash, durationSec, force, keepVideo);
      const mediaUrl = await lumvex().mediaUrl(proxyPath, true);
      if (making !== own) return;
      set({ proxyPath, proxyPct: null, mediaUrl, proxyReadySec: durationSec, previewLoadedSec: durationSec });
    } catch (error) {
      if (making === own) set({ proxyPct: null, awaitsProxy: false, proxyProblem: diskProblem(error) });
    } finally {
      if (making === own) making = null;
    }
  }

  return {
    async ensureProxy() {
      const { proxyPath, verdict, proxyFallbackTried } = get();
      if (proxyPath) return;
      if (proxyFallbackTried) await makeProxy({ force: true });
      else if (verdict !== 'native') await makeProxy({ keepVideo: verdict === 'native-video-only' });
    },

    async playbackFailed() {
      const { sourcePath } = get();
      const isCurrent = openEpoch.watch();
      const isGone = sourcePath !== null && (await isMediaGone(sourcePath));
      if (!isCurrent()) return;
      if (isGone) set({ sourceGone: true, mediaUrl: null });
      else await get().forceProxyReencode();
    },

    async lookForSource() {
      const { sourcePath, proxyPath } = get();
      const isCurrent = openEpoch.watch();
      if (!sourcePath || (await isMediaGone(sourcePath))) return;
      const mediaUrl = await lumvex()
        .mediaUrl(proxyPath ?? sourcePath, true)
        .catch(() => null);
      if (isCurrent()) set({ sourceGone: false, mediaUrl });
    },

    async forceProxyReencode() {
      const { hash, proxyFallbackTried, proxyPct } = get();
      if (!hash || proxyFallbackTried || proxyPct !== null) return;
      // The saved path names the file that is now written anew, and would be taken for whole if this is stopped.
      set({ proxyFallbackTried: true, mediaUrl: null, proxyPath: null });
      await makeProxy({ force: true });
    },

    async demoteToProxy() {
      const { hash, verdict, proxyPct, sourcePath } = get();
      if (!hash || verdict === 'proxy' || proxyPct !== null) return;
      rlog('clips').warn('native playback dropped too many frames; building a proxy', { sourcePath });
      set({ verdict: 'proxy' });
      await makeProxy();
    },

    async refreshPreview() {
      const { hash, sourcePath, proxyPct, proxyReadySec, previewLoadedSec, mediaUrl } = get();
      // A stuttering recording plays to its end, which the beginning of its proxy would not.
      const playsRecording = mediaUrl !== null && previewLoadedSec === 0;
      if (!hash || proxyPct === null || proxyReadySec <= previewLoadedSec || playsRecording || isRefreshing)
        return;
      const isCurrent = openEpoch.watch();
      isRefreshing = true;
      try {
        const grown = await lumvex().mediaUrl(await lumvex().clipsProxyPath(hash, sourcePath ?? ''), true);
        if (isCurrent() && get().proxyPct !== null) set({ mediaUrl: grown, previewLoadedSec: proxyReadySec });
      } catch {
        // The file is missing while the host turns to another encoder; its next progress asks again.
      } finally {
        isRefreshing = false;
      }
    },

    cancelProxy() {
      const { hash } = get();
      if (!hash || !making) return;
      making = null;
      void lumvex().clipsCancelProxy(hash);
      set({ proxyPct: null, awaitsProxy: false });
    },

    onProxyEvent(event) {
      const { proxyPct, durationSec, mediaUrl } = get();
      if (event.type !== 'stage' || proxyPct === null) return;
      const pct = runningPct(event.pct);
      set({ proxyPct: pct, proxyReadySec: pct * durationSec });
      if (mediaUrl === null && pct * durationSec >= EARLY_PREVIEW_SEC) void get().refreshPreview();
    },
  };
}
