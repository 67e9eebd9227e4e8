/** Processor seconds of one ended ffmpeg. */
export interface ChildUsage {
  userSec: number;
  systemSec: number;
}

/** Sent to the host with "done"; the field names are those of the host's timing record. */
export interface PassTiming {
  pass: string;
  wall_s: number;
  process_cpu_s: number;
  ffmpeg: { calls: number; utime_s: number; stime_s: number };
  stages: { stage: string; t0: number; t1: number }[];
  stats: Record<string, unknown>;
}

export interface PassTimer {
  /** Seconds since the pass began. */
  now(): number;
  /** The pass enters this stage; the one before it ends. The same name again changes nothing. */
  enter(stage: string): void;
  ffmpegEnded(usage: ChildUsage): void;
  stat(name: string, value: unknown): void;
  timing(): PassTiming;
}

const toMs = (sec: number): number => Math.round(sec * 1000) / 1000;

export function createPassTimer(pass: string, clockSec = () => performance.now() / 1000): PassTimer {
  const startedAt = clockSec();
  const cpuAtStart = process.cpuUsage();
  const ffmpeg = { calls: 0, userSec: 0, systemSec: 0 };
  const entered: { stage: string; t0: number }[] = [];
  const stats: Record<string, unknown> = {};
  const now = () => toMs(clockSec() - startedAt);
  return {
    now,
    enter(stage) {
      if (entered.at(-1)?.stage !== stage) entered.push({ stage, t0: now() });
    },
    ffmpegEnded({ userSec, systemSec }) {
      ffmpeg.calls += 1;
      ffmpeg.userSec += userSec;
      ffmpeg.systemSec += systemSec;
    },
    stat(name, value) {
      stats[name] = value;
    },
    timing() {
      const { user, system } = process.cpuUsage(cpuAtStart);
      const end = now();
      return {
        pass,
        wall_s: end,
        process_cpu_s: toMs((user + system) / 1e6),
        ffmpeg: { calls: ffmpeg.calls, utime_s: toMs(ffmpeg.userSec), stime_s: toMs(ffmpeg.systemSec) },
        stages: entered.map(({ stage, t0 }, index) => ({ stage, t0, t1: entered[index + 1]?.t0 ?? end })),
        stats: { ...stats },
      };
    },
  };
}
