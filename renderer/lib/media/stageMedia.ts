import { lumvex } from '../../../bridge/client.ts';
import { UNREADABLE } from '../queue/unreadable.ts';
import { diskProblem } from './diskProblem.ts';
import { fileVersionOf } from './fileVersionOf.ts';
import { isMediaGone } from './isMediaGone.ts';
import { mediaAddress } from './mediaAddress.ts';
import { misplays } from './playback.ts';
import { stageAwaits } from './stageFirst.ts';

/** The stage's playback state for one file. */
export interface StageMedia {
  url: string | null;
  /** 0 to 1 while a copy is made that the page can play. */
  preparing: number | null;
  /** Why there is nothing to play. */
  problem: string | null;
}

export interface OpenedMedia {
  /** The player shows a picture. */
  plays(): void;
  /** The player failed on what it was given, or shows no picture of it. */
  cantPlay(): void;
  /** The player can't go on before the growing copy holds this second. */
  waitFor(sourceSec: number): void;
  /** Tries once more what had a problem, and shows a file that was saved anew. */
  retry(): void;
  close(): void;
}

export const NO_MEDIA: StageMedia = { url: null, preparing: null, problem: null };

const GONE = "This video isn't where it was. Put it back, then select it again.";
const UNPLAYABLE = "This video can't be played.";

/** A proxy is written in half-second fragments, and can't be played before the first is complete. */
const FIRST_LOOK_SEC = 0.7;
/** How much more than the awaited second a copy must hold: the encoder counts seconds that it hasn't written yet. */
const AHEAD_SEC = 5;

async function addressOf(path: string, fresh = false): Promise<string> {
  return mediaAddress(await lumvex().mediaUrl(path, fresh));
}

/** Plays a file natively, or else through a proxy, which starts playing while it is still being encoded. */
export function openStageMedia(
  { path, durationSec }: { path: string; durationSec: number },
  show: (media: StageMedia) => void,
): OpenedMedia {
  const host = lumvex();
  const closed = new AbortController();
  const served = stageAwaits(path);
  closed.signal.addEventListener('abort', served);
  let media = NO_MEDIA;
  let copies = 0;
  let version: string | null = null;
  /** A new source is being prepared. */
  let isBusy = false;
  let awaitedSec = Number.POSITIVE_INFINITY;

  const change = (patch: Partial<StageMedia>): void => {
    if (closed.signal.aborted) return;
    media = { ...media, ...patch };
    if (media.problem !== null) served();
    show(media);
  };

  const streams = () => host.clipsProbeStream(path).catch(() => null);

  /** Plays the proxy while it grows; resolves to its address once it is complete. */
  async function copy(hash: string, reencode: boolean): Promise<string> {
    let shownSec = 0;
    const grown = async () => {
      const url = await addressOf(await host.clipsProxyPath(hash, path), true);
      if (isBusy) change({ url });
    };
    const unsubscribe = host.onProgress((event) => {
      if (event.runId !== `proxy-${hash}` || event.type !== 'stage') return;
      change({ preparing: event.pct });
      const readySec = event.pct * durationSec;
      // Each reload interrupts playback, so reload only when the encoded length has doubled, or to let it go on.
      if (readySec < Math.max(FIRST_LOOK_SEC, Math.min(shownSec * 2, awaitedSec + AHEAD_SEC))) return;
      [shownSec, awaitedSec] = [readySec, Number.POSITIVE_INFINITY];
      grown().catch(() => {});
    });
    const cancel = () => void host.clipsCancelProxy(hash);
    closed.signal.addEventListener('abort', cancel);
    try {
      return await addressOf(await host.clipsMakeProxy(path, hash, durationSec, reencode), true);
    } finally {
      unsubscribe();
      closed.signal.removeEventListener('abort', cancel);
    }
  }

  async function playCopy(): Promise<void> {
    change({ url: null, preparing: 0 });
    try {
      const hash = await host.clipsHash(path);
      if (closed.signal.aborted) return;
      // The first proxy may be a stream copy that this browser still can't decode.
      const url = await copy(hash, copies++ > 0);
      change({ url, preparing: null });
    } catch (error) {
      change({ url: null, preparing: null, problem: diskProblem(error) ?? UNPLAYABLE });
    }
  }

  async function cantPlay(): Promise<void> {
    // A growing proxy may end in the middle of a frame.
    if (isBusy) return;
    isBusy = true;
    if (await isMediaGone(path)) change({ url: null, problem: GONE });
    else if (!(await streams())) change({ url: null, problem: UNREADABLE });
    else if (copies < 2) await playCopy();
    else change({ url: null, problem: UNPLAYABLE });
    isBusy = false;
  }

  async function open(): Promise<void> {
    try {
      version = await fileVersionOf(path);
      change({ url: await addressOf(path) });
      const facts = await streams();
      if (facts && misplays(facts)) await cantPlay();
    } catch {
      await cantPlay();
    }
  }

  async function retry(): Promise<void> {
    if (durationSec <= 0) return;
    const isRenewed = version !== null && media.problem === null && (await fileVersionOf(path)) !== version;
    if (media.problem === null && !isRenewed) return;
    copies = 0;
    change({ problem: null });
    await open();
  }

  if (durationSec > 0) void open();
  else change({ problem: UNREADABLE });
  return {
    plays: served,
    cantPlay: () => void cantPlay(),
    waitFor(sourceSec) {
      awaitedSec = sourceSec;
    },
    retry: () => void retry(),
    close: () => closed.abort(),
  };
}
