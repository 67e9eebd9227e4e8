import { type Pass, PassError } from '../protocol/pass.ts';

interface PassEntry {
  /** Loaded when asked for, so that a standby is ready at once. */
  load: () => Promise<Pass>;
  /** Whether the backend job is charged when this pass is done. A search's is, by the host, once that has kept its result. */
  endsJob: boolean;
}

const PASSES: Record<string, PassEntry> = {
  analyze: { load: async () => (await import('./analyze.ts')).analyze, endsJob: false },
  composite: { load: async () => (await import('./composite.ts')).composite, endsJob: true },
  transcribe: { load: async () => (await import('./hearSpeech.ts')).hearSpeech, endsJob: false },
  cues: { load: async () => (await import('./findCues.ts')).findCues, endsJob: false },
  reframe: { load: async () => (await import('./seeing.ts')).reframe, endsJob: false },
  facescan: { load: async () => (await import('./seeing.ts')).facescan, endsJob: false },
  follow: { load: async () => (await import('./seeing.ts')).follow, endsJob: false },
  'all multicam': { load: async () => (await import('./analyseShoot.ts')).analyseShoot, endsJob: true },
  recut: { load: async () => (await import('./analyseShoot.ts')).recutShoot, endsJob: true },
  measure: { load: async () => (await import('./measureShoot.ts')).measureShoot, endsJob: false },
  render: { load: async () => (await import('./renderMaster.ts')).renderMaster, endsJob: true },
  'all clips': { load: async () => (await import('./clips.ts')).clips, endsJob: false },
};

/** The pass of this name; "all" means another thing in each mode. */
export function findPass(name: string, mode: unknown): PassEntry {
  const entry = PASSES[name === 'all' ? `all ${mode}` : name];
  if (!entry) throw new PassError('probe', `the engine has no pass "${name}" for this job`);
  return entry;
}
