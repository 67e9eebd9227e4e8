import { readFile } from 'node:fs/promises';
import { parseMulticamAnalysis } from '../../../shared/multicam/parseAnalysis.ts';
import type { MulticamAnalysis } from '../../../shared/records/multicam.ts';
import { type NoPlan, parsePlanText, whyNoPlan } from './planMemo.ts';

/** The analysis that a plan file holds, or why there is none. */
export const readAnalysisAt = (planPath: string): Promise<MulticamAnalysis | NoPlan | 'invalid'> =>
  readFile(planPath, 'utf8').then(
    (text) => parseMulticamAnalysis(parsePlanText(text)) ?? 'invalid',
    whyNoPlan,
  );
