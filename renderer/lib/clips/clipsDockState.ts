import { type DockStatus, quiet, ready } from '../timeline/dockStatus.ts';

interface ClipsDockFacts {
  hasSource: boolean;
  durationSec: number;
  analysing: boolean;
  highlightCount: number;
  exporting: boolean;
}

export function clipsDockState(facts: ClipsDockFacts): DockStatus {
  if (!facts.hasSource) return quiet('no-source', 'Drop a recording to see its timeline.');
  if (facts.durationSec <= 0) return quiet('loading', 'Reading the recording…');
  if (facts.analysing && facts.highlightCount === 0) return quiet('analyzing', 'Finding clips…');
  return ready(facts.exporting ? 'Exporting clips…' : null);
}
