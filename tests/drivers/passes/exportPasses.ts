import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { analyze } from '../../../engine/passes/analyze.ts';
import { composite } from '../../../engine/passes/composite.ts';
import type { PassContext } from '../../../engine/protocol/pass.ts';
import { createPassTimer, type PassTiming } from '../../../engine/protocol/passTimer.ts';
import {
  OVERLAY_MANIFEST_FILE,
  OVERLAY_REQUEST_FILE,
  type OverlayManifestOutput,
  type OverlayOutput,
} from '../../../shared/records/overlays.ts';
import type { RenderJob, StreetJob } from '../../../shared/records/renderJob.ts';

interface ExportOptions {
  /** Draws the layers in place of the host; without it nothing is drawn. */
  draw?: (output: OverlayOutput, folder: string) => Promise<Partial<OverlayManifestOutput>>;
  /** Runs between the two passes. */
  between?: () => void;
  threads?: number;
  signal?: AbortSignal;
  engineHome?: string;
  cacheFolder?: string;
  onStage?: (stage: string, pct: number) => void;
}

interface ExportResult {
  output: string;
  request: OverlayOutput;
  timings: PassTiming[];
}

/** Runs both passes of an export as the engine does, without a host around them. */
export async function exportPasses(
  job: RenderJob | StreetJob,
  options: ExportOptions = {},
): Promise<ExportResult> {
  const { draw, threads = 2, onStage, engineHome = '/nowhere', cacheFolder = null } = options;
  // A name as temporary folders have on external drives, or where people's names stand in it.
  const workFolder = await mkdtemp(join(tmpdir(), "lumvex-test Tom's "));
  const context = (pass: string): PassContext => ({
    job: job as unknown as Record<string, unknown>,
    workFolder,
    engineHome,
    cacheFolder,
    signal: options.signal ?? new AbortController().signal,
    emit: { stage: (stage, pct) => onStage?.(stage, pct), words: () => {}, partial: () => {} },
    budget: { threads, encoders: 1 },
    timer: createPassTimer(pass),
    log: () => {},
  });
  try {
    const first = context('analyze');
    await analyze(first);
    const { outputs } = JSON.parse(await readFile(join(workFolder, OVERLAY_REQUEST_FILE), 'utf8'));
    const request: OverlayOutput = outputs[0];
    const { id, baseVideo, outputPath } = request;
    const nothing = {
      title: null,
      streetTitle: null,
      watermark: null,
      captions: [],
      captionBand: null,
      reveal: [],
    };
    const drawn = { id, baseVideo, outputPath, ...nothing, ...(await draw?.(request, workFolder)) };
    await writeFile(join(workFolder, OVERLAY_MANIFEST_FILE), JSON.stringify({ outputs: [drawn] }));
    options.between?.();
    const second = context('composite');
    const result = await composite(second);
    return { output: result.outputs[0]!, request, timings: [first.timer.timing(), second.timer.timing()] };
  } finally {
    await rm(workFolder, { recursive: true, force: true });
  }
}
