import type { Shot } from '../../../../shared/records/multicam.ts';
import type { Span } from '../../../../shared/records/time.ts';
import type { HistoryEntry, UndoHistory } from '../../undo/history.ts';
import type { MixSnapshot } from './mix.ts';
import { EPS, heldStretches, holdCamera, type OverrideSpan, shotAt } from './overrides.ts';

type Shots = readonly Shot[];

/** What is left of an automatic shot beside a held stretch must be longer, or it would flash up. */
const FLASH_SEC = 0.5;

const isSameCut = (a: Shots, b: Shots): boolean =>
  a.length === b.length && a.every(({ start }, index) => Math.abs(start - b[index]!.start) <= EPS);

function withoutFlashes(auto: Shots, { start, end }: Span): Span {
  const [first, last] = [shotAt(auto, start), shotAt(auto, end - EPS)];
  return {
    start: first && start - first.start < FLASH_SEC ? Math.min(start, first.start) : start,
    end: last && last.end - end < FLASH_SEC ? Math.max(end, last.end) : end,
  };
}

/** A span holds its cameras throughout, so one that let the old cut through in between becomes several. */
function carrySpan(span: OverrideSpan, from: Shots, to: Shots): OverrideSpan[] {
  const runs: (Span & { camera: number })[][] = [];
  for (const stretch of heldStretches(from, span)) {
    const run = runs.at(-1);
    if (run && stretch.start - run.at(-1)!.end <= EPS) run.push(stretch);
    else runs.push([stretch]);
  }
  return runs.map((run, index) => {
    const whole = withoutFlashes(to, { start: run[0]!.start, end: run.at(-1)!.end });
    const id = index === 0 ? span.id : `${span.id}.${index}`;
    const switches = run.flatMap(
      ({ start, end, camera }, at) =>
        holdCamera(
          to,
          id,
          { start: at === 0 ? whole.start : start, end: at === run.length - 1 ? whole.end : end },
          camera,
        ).switches,
    );
    return { id, ...whole, switches };
  });
}

interface Mix {
  overrides: readonly OverrideSpan[];
  history: UndoHistory<MixSnapshot>;
}

/**
 * The hand-made switches and their undo steps, made over one automatic cut, for another. A switch ends at the next
 * automatic cut: without this a new cut would shorten what was switched, or let it run on.
 */
export function carryMix({ overrides, history }: Mix, from: Shots, to: Shots): Mix {
  const steps = [...history.past, ...history.future];
  if (isSameCut(from, to) || (overrides.length === 0 && steps.length === 0)) return { overrides, history };
  const carried = (spans: readonly OverrideSpan[]) => spans.flatMap((span) => carrySpan(span, from, to));
  const carriedStep = (step: HistoryEntry<MixSnapshot>) => ({
    ...step,
    snap: { ...step.snap, overrides: carried(step.snap.overrides) },
  });
  return {
    overrides: carried(overrides),
    history: { past: history.past.map(carriedStep), future: history.future.map(carriedStep) },
  };
}
