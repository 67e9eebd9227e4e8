import type { Span } from '../../shared/records/time.ts';
import { cachedOnDisk } from '../compose/plan/cachedOnDisk.ts';
import type { ProbedSource } from '../compose/plan/probeSource.ts';
import type { Scan } from './scan.ts';
import { type ScanOptions, scanVideo } from './scanVideo.ts';

/** Another people count, rhythm or transcript changes the framing, but not what there is to see. */
export const cachedScan = (
  source: ProbedSource,
  stretches: readonly Span[],
  { cache, ...options }: ScanOptions & { cache: string | null },
): Promise<Scan> =>
  cachedOnDisk(cache, source.path, ['scan', stretches], () => scanVideo(source, stretches, options));
