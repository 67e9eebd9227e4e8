/*
 * Sums up the running interviews and face scans as checklist rows and as one fraction. Both
 * functions read the same two lists, and a transcribing source without a phase counts as being at
 * the audio. The rows follow the source that is furthest behind, while the fraction is an average
 * over sources and scans.
 */
import { clamp } from '../../../shared/general/clamp.ts';
import type { StageRow } from '../runs/stageRows.ts';
import type { StreetSource } from './cut/records.ts';

type Sources = readonly Pick<StreetSource, 'status' | 'phase'>[];
type Scans = readonly { running: boolean; pct?: number | undefined }[];

const PHASE_ORDER = ['audio', 'listen', 'faces'] as const;
const PHASE_PCT = { audio: 0.15, listen: 0.85, faces: 1 };
const PHASE_LABEL = {
  audio: 'Preparing the audio',
  listen: "Listening to what's said",
  faces: "Finding who's on camera",
};

/** The checklist of the hearing, which stands where the slowest interview does, and of the face scans. */
export function streetRows(sources: Sources, scans: Scans): StageRow[] {
  const heard = sources.filter(({ status }) => status === 'transcribing');
  const slowest = Math.min(...heard.map(({ phase = 'audio' }) => PHASE_ORDER.indexOf(phase)));
  function stateOf(index: number): StageRow['state'] {
    // The scans alone decide this row, whatever phase the sources are in.
    if (PHASE_ORDER[index] === 'faces') {
      if (scans.some(({ running }) => running)) return 'current';
      return scans.length > 0 ? 'done' : 'pending';
    }
    // The minimum of an empty list is Infinity, which would otherwise make these rows 'done'.
    if (heard.length === 0 || index > slowest) return 'pending';
    return index === slowest ? 'current' : 'done';
  }
  return PHASE_ORDER.map((key, index) => ({
    key,
    label: PHASE_LABEL[key],
    state: stateOf(index),
    elapsedSec: null,
  }));
}

/** From 0 to 1. */
export function streetPct(sources: Sources, scans: Scans): number {
  const { listen, faces } = PHASE_PCT;
  // One source at 'listen' gives 0.85 and a scan at half gives 0.85 + 0.15 × 0.5 = 0.925, together
  // 0.8875. Sources of other statuses have no share.
  const shares = [
    ...sources.filter(({ status }) => status === 'pending').map(() => 0),
    ...sources
      .filter(({ status }) => status === 'transcribing')
      .map(({ phase = 'audio' }) => PHASE_PCT[phase]),
    ...scans.map(({ running, pct = 0 }) => (running ? listen + (faces - listen) * clamp(pct, 0, 1) : faces)),
  ];
  return shares.reduce((sum, share) => sum + share, 0) / Math.max(1, shares.length);
}
