import fc from 'fast-check';
import { expect } from 'vitest';
import { nextStepId, redoIn, undoIn } from '../../renderer/lib/undo/undoRouter.ts';
import { sameValue } from '../../shared/general/sameValue.ts';
import type { ProjectMode } from '../../shared/records/projectFile.ts';
import { always } from './always.ts';

/** What a change takes its times, names and choices from. */
export interface Draw {
  /** Seconds into the video. */
  sec: number;
  n: number;
}

interface Walk {
  mode: ProjectMode;
  /** Starts anew; answers everything that a user can do there. */
  begin(): Record<string, (draw: Draw) => unknown>;
  /** All that an undo must bring back. */
  state(): unknown;
}

const SEARCH_RUNS = Number(process.env.TESSARY_PROPERTY_RUNS);

const anyChange = fc.record({
  kind: fc.nat(),
  sec: fc.integer({ min: 0, max: 200 }).map((tenths) => tenths / 10),
  n: fc.nat(5),
});

/**
 * Each change is taken back by one undo and put back by one redo; one that changes nothing leaves no step, and what was
 * undone before it can still be redone.
 */
export function walkAndUndo({ mode, begin, state }: Walk): void {
  let count = 0;
  always(
    fc.property(fc.array(anyChange, { minLength: 5, maxLength: 25, size: 'max' }), (changes) => {
      const choices = Object.entries(begin());
      for (const { kind, ...draw } of changes) {
        const [name, change] = choices[kind % choices.length]!;
        const steps = () => [nextStepId(mode, 'undo'), nextStepId(mode, 'redo')];
        const [before, stepsBefore] = [state(), steps()];
        change(draw);
        const after = state();
        count++;
        if (sameValue(before, after)) {
          expect(steps(), `${name} changed nothing, and left a step or took one`).toEqual(stepsBefore);
          continue;
        }
        expect(undoIn(mode), `${name} left no step`).toBe(true);
        expect(state(), `undo of ${name}`).toEqual(before);
        redoIn(mode);
        expect(state(), `redo of ${name}`).toEqual(after);
        if (draw.n % 2) undoIn(mode);
      }
    }),
    40,
  );
  if (SEARCH_RUNS > 0) console.log(`${mode}: ${count} changes`);
}
