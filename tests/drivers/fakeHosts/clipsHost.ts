/*
 * Puts a fake bridge on `window` and replaces calls of the backend client, so that the Clips store
 * can run with records, runs and job reservations held in memory. `start` answers both an analysis
 * and a render: it notes the run under its job id and leaves its end open. A test then plays the
 * engine by passing events to `send`, and a done or error event, like a cancel, settles that end.
 * The returned maps, ledger and spies are the live ones, so a test can fill them beforehand or
 * read them afterwards.
 */
import { vi } from 'vitest';
import { api } from '../../../renderer/lib/api/api.ts';
import { routeRunEvent } from '../../../renderer/lib/runs/routeRunEvent.ts';
import { useClips } from '../../../renderer/store/clips/useClips.ts';
import { settleEditExport } from '../../../renderer/store/runs/paidTranscripts.ts';
import { centreCropTimeline } from '../../../shared/framing/wholeShot.ts';
import type { ClipsProject } from '../../../shared/records/clipsProject.ts';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import type { ClipsAnalysis, ClipsAnalyzeJob, RenderJob } from '../../../shared/records/renderJob.ts';
import type { Span } from '../../../shared/records/time.ts';

export const PRICE = 4;

/**
 * Conditional over E so that `Omit` applies to each event type by itself; on the whole union it
 * would keep just the fields that they share.
 */
type Sent = EngineEvent extends infer E ? (E extends EngineEvent ? Omit<E, 'runId'> : never) : never;

/** A host and a backend in memory for the Clips store. A file's hash is its path, and it is ten minutes long. */
export function createClipsHost() {
  const records = new Map<string, ClipsProject>();
  /** Job ids in the order of their reservation, and of their hand-back. */
  const ledger = { reserved: [] as string[], released: [] as string[] };
  const runs = new Map<
    string,
    { jobId: string; end: ReturnType<typeof Promise.resolve>; finish(how: string): void }
  >();

  // The promise runs its callback at once, so `finish` is already the real resolver when the run
  // is stored.
  async function start({ api: { jobId } }: RenderJob | ClipsAnalyzeJob): Promise<string> {
    let finish = (_how: string): void => {};
    const end = new Promise<string>((resolve) => {
      finish = resolve;
    });
    // The size is read before the insertion here and after it below, so both give the same id: in
    // an empty map the run is stored as run-1 and returned as run-1.
    runs.set(`run-${runs.size + 1}`, { jobId, end, finish });
    return `run-${runs.size}`;
  }

  const bridge = {
    log: vi.fn(),
    deviceBudget: async () => ({ exportConcurrency: 2 }),
    probeDuration: vi.fn(async (_path: string) => 600),
    clipsHash: async (path: string) => path,
    // A copy, so that changes the store makes to a loaded project don't reach the record before it
    // is saved.
    clipsLoadProject: async (hash: string) => structuredClone(records.get(hash) ?? null),
    clipsSaveProject: vi.fn(async (record: ClipsProject) => void records.set(record.source.hash, record)),
    clipsProbeStream: async (path: string) => ({
      ext: path.split('.').at(-1),
      vcodec: 'h264',
      acodec: 'aac',
      width: 1920,
      height: 1080,
    }),
    probeWasLate: vi.fn(async () => false),
    mediaUrl: async (path: string) => `lumvex-media://${path}`,
    clipsMakeProxy: vi.fn(() => new Promise<string>(() => {})),
    clipsProxyPath: async () => '/proxy.mp4',
    clipsCancelProxy: vi.fn(async () => {}),
    previewReframe: vi.fn(async (_path: string, _words: unknown, trim: Span) => {
      const timeline = centreCropTimeline(1920, 1080, 1);
      // Spread last, the trim replaces each segment's own start and end.
      return { ...timeline, segments: timeline.segments.map((segment) => ({ ...segment, ...trim })) };
    }),
    getSessionToken: vi.fn(async () => 'session'),
    outputDir: async () => '/out',
    clipsFreePath: async (path: string) => path,
    clipsWriteMetadata: vi.fn(async () => null),
    clipsAnalyze: vi.fn<(job: ClipsAnalyzeJob) => Promise<string>>(start),
    clipsResultOf: async () => '/a.json',
    clipsReadAnalysis: vi.fn<() => Promise<ClipsAnalysis>>(),
    startRender: vi.fn<(job: RenderJob) => Promise<string>>(start),
    cancelRender: vi.fn(async (runId: string) => runs.get(runId)?.finish('cancelled')),
    // Looked up by job id, not run id. The caller waits until the run finishes, but gets null at
    // once for a job that never started.
    runEnding: async (jobId: string) => [...runs.values()].find((run) => run.jobId === jobId)?.end ?? null,
  };
  vi.stubGlobal('window', { lumvex: bridge, lumvexExtras: bridge });

  vi.spyOn(api, 'baseUrl', 'get').mockReturnValue('http://backend');
  vi.spyOn(api, 'me').mockResolvedValue({ user: { id: 'ada', email: 'a@x', name: 'Ada' }, balance: 100 });
  vi.spyOn(api, 'estimate').mockResolvedValue({ totalTokens: PRICE });
  vi.spyOn(api, 'settleJob').mockResolvedValue({ state: 'settled', refunded: 0 });
  const startJob = vi.spyOn(api, 'startJob').mockImplementation(async () => {
    ledger.reserved.push(crypto.randomUUID());
    return { jobId: ledger.reserved.at(-1)! };
  });
  const releaseJob = vi.spyOn(api, 'releaseJob').mockImplementation(async (jobId) => {
    ledger.released.push(jobId);
    return { refunded: PRICE } as never;
  });

  /** An event of a run, routed as the page routes it. */
  function send(runId: string, event: Sent): void {
    // The store hears of the event before the run's end settles, so whoever waits for the end
    // finds the event already routed.
    routeRunEvent({ ...event, runId }, { owners: [useClips.getState()], ended: settleEditExport });
    if (event.type === 'done' || event.type === 'error')
      runs.get(runId)?.finish(event.type === 'done' ? 'done' : 'failed');
  }

  return { bridge, records, ledger, runs, startJob, releaseJob, send };
}
