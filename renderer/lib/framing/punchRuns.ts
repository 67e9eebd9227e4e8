import { isAuto } from '../../../shared/framing/layoutDoc.ts';
import type { FramingLayout, LayoutDoc } from '../../../shared/records/framing.ts';
import type { Span } from '../../../shared/records/time.ts';
import { punchAmountOf } from './punchAmount.ts';
import { PUNCH_REST } from './punchLevels.ts';
import { framedTrack } from './segments.ts';

/** Amounts closer than this count as one. */
const AMOUNT_EPS = 0.02;
const TOUCH_SEC = 1e-6;

/** A cell of the punch lane. */
interface PunchRun extends Span {
  track: number;
  layout: FramingLayout;
  /** Of the run's first region at its start. */
  amount: number;
  /** Held by hand. */
  manual: boolean;
}

export function punchRuns(doc: LayoutDoc): PunchRun[] {
  const runs: PunchRun[] = [];
  for (const segment of doc.segments) {
    const { start, end, layout } = segment;
    const [region] = segment.regions;
    const run: PunchRun = {
      start,
      end,
      track: framedTrack(segment),
      layout,
      amount: region ? punchAmountOf(doc, segment, region, start) : PUNCH_REST,
      manual: region !== undefined && !isAuto(region),
    };
    const last = runs.at(-1);
    const continues =
      last?.track === run.track &&
      last.layout === layout &&
      last.manual === run.manual &&
      Math.abs(last.amount - run.amount) < AMOUNT_EPS &&
      Math.abs(last.end - start) <= TOUCH_SEC;
    if (continues) last.end = end;
    else runs.push(run);
  }
  return runs;
}
