import { hostExtras, lumvex } from '../../../bridge/client.ts';
import { CLIPS_MAX_SOURCE_SEC, NICHE_MAX } from '../../../shared/clips/clipsLimits.ts';
import type { ClipsProject } from '../../../shared/records/clipsProject.ts';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import type { StreamFacts } from '../../../shared/records/media.ts';
import { readClipsRecord } from '../../lib/clips/clipsRecord.ts';
import { liveHighlightsOf } from '../../lib/clips/highlights.ts';
import { basename } from '../../lib/format/basename.ts';
import { canDecode, decidePlayback, displayDims } from '../../lib/media/playback.ts';
import { sanitizeWords } from '../../lib/words/sanitizeWords.ts';
import { type GetClips, NO_SOURCE_FIELDS, type SetClips } from './clipsState.ts';
import { openEpoch, prefetchEpoch } from './epochs.ts';
import { forgetFraming, restoreFraming } from './framing.ts';
import { highlightById } from './selectors.ts';
import { vocabularySteps } from './vocabularySteps.ts';

const UNREADABLE = "Couldn't read that video. (LMX-CLIPS-6001)";
const NO_PICTURE =
  'Clips are made from a video, and that file has no picture that can be read. (LMX-CLIPS-6001)';
const TOO_SLOW =
  'Reading that video took too long. Its drive may be slow, or this computer busy: try again. (LMX-CLIPS-6001)';
const TOO_LONG = "Sources over 4 hours aren't supported yet. (LMX-CLIPS-6001)";

/** Why a recording of that length can't be opened, or null; 0 for one that can't be read. */
export const lengthRefusal = (durationSec: number): string | null =>
  durationSec <= 0 ? UNREADABLE : durationSec > CLIPS_MAX_SOURCE_SEC ? TOO_LONG : null;

/** Sound alone would be searched, and paid for, but no clip of it could be exported. */
export const pictureRefusal = (facts: StreamFacts | null): string | null => (facts ? null : NO_PICTURE);

/** The refusal that a probe's answer led to, unless the probe ran out of time: the video may be a good one. */
export async function toldApart(path: string, refusal: string | null): Promise<string | null> {
  if (refusal === null) return null;
  const wasLate = await hostExtras().probeWasLate(path);
  return wasLate ? TOO_SLOW : refusal;
}

type BeforeSourceChange = (path: string) => Promise<unknown> | null | undefined;

export interface SourceOperations {
  /**
   * Ends once the recording is shown or refused; a proxy is made after that. `seedWords` become the transcript unless
   * the saved record has one. `justSaved` spares reading back a record that the caller has just written.
   */
  openSource(path: string, seedWords?: unknown, justSaved?: ClipsProject): Promise<void>;
  /** Ends once no recording is being opened. */
  whenOpened(): Promise<void>;
  /** Forgets the recording and stops all that it started. Its saved record stays. */
  reset(): void;
  /** `openSource` waits for what this answers before it leaves the open recording. */
  setBeforeSourceChange(callback: BeforeSourceChange): void;
  setNiche(text: string): void;
  select(id: string | null): void;
  setPlayhead(sourceSec: number): void;
  setShowDeleted(show: boolean): void;
  owns(runId: string): boolean;
  onEvent(event: EngineEvent): void;
}

async function readRecord(path: string, justSaved?: ClipsProject) {
  const hash = await lumvex().clipsHash(path);
  return {
    hash,
    record: justSaved?.source.hash === hash ? justSaved : await lumvex().clipsLoadProject(hash),
  };
}

async function readSource(path: string, justSaved?: ClipsProject) {
  const host = lumvex();
  const [{ hash, record }, facts] = await Promise.all([
    readRecord(path, justSaved),
    host.clipsProbeStream(path),
  ]);
  const verdict = decidePlayback(facts, facts !== null && (await canDecode(facts)));
  const proxyPath = record?.proxyPath ?? null;
  // Sound that the page can't play is mended in the proxy, so a saved one is better than the recording.
  const played = verdict === 'native' ? path : (proxyPath ?? (verdict === 'proxy' ? null : path));
  const mediaUrl = played && (await host.mediaUrl(played));
  const sourceDims = facts && displayDims(facts);
  return {
    record,
    refusal: await toldApart(path, pictureRefusal(facts)),
    fields: { hash, verdict, playable: verdict !== 'proxy', proxyPath, mediaUrl, sourceDims },
  };
}

export function sourceOperations(set: SetClips, get: GetClips): SourceOperations {
  let beforeSourceChange: BeforeSourceChange = () => null;
  let opensAsked = 0;
  let lastOpening: Promise<void> = Promise.resolve();

  async function show(
    path: string,
    seedWords: unknown,
    justSaved: ClipsProject | undefined,
    isCurrent: () => boolean,
  ): Promise<boolean> {
    const durationSec = await lumvex().probeDuration(path, { interactive: true });
    if (!isCurrent()) return false;
    const sourceError = await toldApart(path, lengthRefusal(durationSec));
    if (!isCurrent()) return false;
    if (sourceError) {
      set({ sourceError });
      return false;
    }
    const { record, refusal, fields } = await readSource(path, justSaved);
    if (!isCurrent()) return false;
    if (refusal) {
      set({ sourceError: refusal });
      return false;
    }
    const saved = readClipsRecord(record ?? {});
    const [first] = liveHighlightsOf(saved.highlights);
    restoreFraming(fields.hash, saved.highlights, record?.framing);
    set({
      ...saved,
      ...fields,
      sourcePath: path,
      sourceName: basename(path),
      durationSec,
      words: saved.words.length > 0 ? saved.words : sanitizeWords(seedWords, 'clips:seedWords'),
      selectedId: first?.id ?? null,
      playhead: first?.start ?? 0,
    });
    // Words are handed over once: the next opening would find none, and the next search would charge for them.
    if (saved.words.length === 0 && get().words.length > 0) get().persist();
    return true;
  }

  async function open(path: string, seedWords?: unknown, justSaved?: ClipsProject): Promise<void> {
    const asked = ++opensAsked;
    const leaving = beforeSourceChange(path);
    if (leaving) await leaving;
    if (asked !== opensAsked) return;
    // Before the reset, which drops a waiting save.
    const flushed = get().flushNow();
    get().reset();
    const isCurrent = openEpoch.watch();
    await flushed;
    try {
      if (!(await show(path, seedWords, justSaved, isCurrent))) return;
    } catch (error) {
      if (isCurrent()) set({ sourceError: UNREADABLE });
      throw error;
    }
    void get()
      .ensureProxy()
      .then(() => (isCurrent() ? get().prefetchFraming() : undefined));
  }

  const isProxyRun = (runId: string): boolean => get().hash !== null && runId === `proxy-${get().hash}`;

  return {
    openSource(path, seedWords, justSaved) {
      const asked = open(path, seedWords, justSaved);
      lastOpening = asked.catch(() => {});
      return asked;
    },
    whenOpened: () => lastOpening,

    reset() {
      openEpoch.next();
      prefetchEpoch.next();
      const { cancelProxy, cancelAnalyze, forgetExports, dropPendingSave } = get();
      cancelProxy();
      cancelAnalyze();
      forgetExports();
      set(NO_SOURCE_FIELDS);
      forgetFraming();
      dropPendingSave();
      vocabularySteps.clear();
    },

    setBeforeSourceChange(callback) {
      beforeSourceChange = callback;
    },

    setNiche(text) {
      set({ niche: text.slice(0, NICHE_MAX) });
    },

    select(id) {
      const highlight = id === null ? undefined : highlightById(get(), id);
      set({ selectedId: id, ...(highlight && { playhead: highlight.start }) });
      if (id !== null) void get().ensureLayoutDraft(id);
    },

    setPlayhead: (playhead) => set({ playhead }),
    setShowDeleted: (showDeleted) => set({ showDeleted }),

    owns: (runId) =>
      isProxyRun(runId) || runId === get().analysis.runId || get().exports.some((row) => row.runId === runId),

    onEvent(event) {
      if (isProxyRun(event.runId)) get().onProxyEvent(event);
      else if (event.runId === get().analysis.runId) get().onAnalysisEvent(event);
      else get().onExportEvent(event);
    },
  };
}
