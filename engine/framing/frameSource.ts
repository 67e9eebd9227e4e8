import { SINGLE_RATIO } from '../../shared/framing/cropDims.ts';
import type { ReframeTimeline } from '../../shared/records/framing.ts';
import type { Span } from '../../shared/records/time.ts';
import type { ProbedSource } from '../compose/plan/probeSource.ts';
import { cachedScan } from '../scan/cachedScan.ts';
import { shownSize } from '../scan/sampling.ts';
import type { ScanOptions } from '../scan/scanVideo.ts';
import { type FramingWish, frameScan } from './frameScan.ts';

/** Automatic framing for stretches of a source, in its own seconds: the stage's and the export's alike. */
export async function frameSource(
  source: ProbedSource,
  stretches: readonly Span[],
  wish: FramingWish,
  options: ScanOptions & { cache: string | null },
): Promise<ReframeTimeline> {
  const size = shownSize(source.media.video);
  // An upright source leaves nothing beside the crop, so faces matter only where they are punched in on.
  const needsFaces = wish.rhythm || size.width / size.height > SINGLE_RATIO + 0.01;
  const scan = needsFaces
    ? await cachedScan(source, stretches, options)
    : { ...size, sampleFps: 0, cuts: [], shots: [...stretches], sightings: [] };
  return frameScan(scan, wish);
}
