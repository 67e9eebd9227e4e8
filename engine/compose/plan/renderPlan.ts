import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ReframeTimeline } from '../../../shared/records/framing.ts';
import type { FrameRate, MediaFacts, VideoFacts } from '../../ffmpeg/mediaFacts.ts';
import type { Stretch } from './cutList.ts';
import type { ProbedMusic } from './probeMusic.ts';

const PLAN_FILE = 'render.plan.json';

export interface PlanSource {
  path: string;
  media: MediaFacts & { video: VideoFacts };
  framing: ReframeTimeline;
  /** Where 0 of the framing's seconds lies in the source. */
  framingFromSec: number;
}

/** What the first render pass found out, for the second. */
export interface RenderPlan {
  sources: PlanSource[];
  stretches: Stretch[];
  rate: FrameRate;
  music: ProbedMusic | null;
  /** Cores that nobody used before the layers were drawn: from then on our own work keeps them busy. */
  idleCores: number;
  /** How this machine's ffmpeg takes a filter graph from a file. */
  graphOption: string;
}

export const writePlan = (folder: string, plan: RenderPlan): Promise<void> =>
  writeFile(join(folder, PLAN_FILE), JSON.stringify(plan));

/** Not validated: the engine itself just wrote it, in a private folder. */
export const readPlan = async (folder: string): Promise<RenderPlan> =>
  JSON.parse(await readFile(join(folder, PLAN_FILE), 'utf8')) as RenderPlan;
