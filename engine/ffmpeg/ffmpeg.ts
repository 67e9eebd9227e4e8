import { existsSync, readFileSync } from 'node:fs';
import { resolve as absolute, join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { isDiskFull, isTooLarge } from '../../shared/errors/diskFull.ts';
import { guardInputs } from '../../shared/media/guardInputs.ts';
import { watchForStall } from '../../shared/media/stallWatch.ts';
import type { Span } from '../../shared/records/time.ts';
import type { PassContext } from '../protocol/pass.ts';
import { spawnBound } from '../protocol/spawnBound.ts';
import { createErrorReader, FfmpegError } from './errorReader.ts';
import { tellsItsTimes, withFrameTimes } from './frameTimes.ts';
import { type MediaFacts, type ProbeAnswer, parseProbe } from './mediaFacts.ts';

/** Writes what ffmpeg reads; its end is that of the input. Once ffmpeg is gone, nobody needs what it waits for. */
export type Feed = (write: (chunk: Uint8Array) => Promise<void>, gone: AbortSignal) => Promise<void>;

interface RunOptions {
  /** How much of the output is written. */
  onProgress?: (outputSec: number, frames: number) => void;
  /** Takes what ffmpeg writes to `pipe:1`; the next chunk waits for the answer. */
  onData?: (chunk: Buffer) => void | Promise<void>;
  /** Takes what ffmpeg writes to `pipe:4`, a second output beside `pipe:1`. */
  onSideData?: (chunk: Buffer) => void;
  /** Inputs without a file, each read from its `fedInput`. */
  feeds?: readonly Feed[];
  /** Stops only this run; the pass's own signal always does. */
  signal?: AbortSignal;
}

/** The engine's one way to ffmpeg: inputs are local files, a cancelled pass kills it, its errors become sentences. */
export interface Ffmpeg {
  run(args: readonly string[], options?: RunOptions): Promise<void>;
  probe(path: string): Promise<MediaFacts>;
  /** Whether a probed file holds anything in this stretch: a truncated one still tells its whole length. */
  holdsAny(path: string, media: Pick<MediaFacts, 'startSec'>, stretch: Span): Promise<boolean>;
}

/** Forces the file protocol: a name like "http:x.mp4" or "-i.mp4" would else mean something to ffmpeg. */
export const fileUrl = (path: string): string => `file:${path}`;

/** The pipes up to the fourth are taken, most for what ffmpeg writes. */
const pipeOf = (feed: number): number => (feed === 0 ? 0 : feed + 4);

/** The address at which ffmpeg reads what this one of the run's feeds writes. */
export const fedInput = (feed: number): string => `pipe:${pipeOf(feed)}`;

const toolPath = (engineHome: string, name: string): string => {
  const file = process.platform === 'win32' ? `${name}.exe` : name;
  const bundled = join(engineHome, 'bin', file);
  return existsSync(bundled) ? bundled : name;
};

/** Sound that was cut out of a video begins as late as it did there; ffmpeg by itself counts from the first packet. */
const OWN_CLOCK = ['-seek_timestamp', '1'];

const inputArgs = (args: readonly string[], startLate: ReadonlySet<string>): string[] =>
  args.flatMap((arg, i) => {
    if (arg !== '-i') return [arg];
    return [...(startLate.has(args[i + 1] ?? '') ? OWN_CLOCK : []), arg];
  });

async function readProgress(
  lines: Readable,
  onProgress: NonNullable<RunOptions['onProgress']>,
): Promise<void> {
  let rest = '';
  let frames = 0;
  for await (const chunk of lines) {
    const parts = (rest + chunk).split('\n');
    rest = parts.pop() ?? '';
    for (const line of parts) {
      const [, name, value] = /^(frame|out_time_us)=(\d+)/.exec(line) ?? [];
      if (name === 'frame') frames = Number(value);
      else if (name) onProgress(Number(value) / 1e6, frames);
    }
  }
}

async function feeding(input: Writable, feed: Feed, gone: AbortSignal): Promise<void> {
  // Without an error listener, a child that exits with unread input would crash the engine (EPIPE).
  input.on('error', () => {});
  try {
    await feed(
      (chunk) => new Promise((done, fail) => input.write(chunk, (error) => (error ? fail(error) : done()))),
      gone,
    );
  } catch (error) {
    // A child that has read enough, or gives up, closes its input first. Which of both, it says itself.
    if (!input.destroyed && !gone.aborted) throw error;
  }
  input.end();
}

export function createFfmpeg({
  engineHome,
  signal: passSignal,
  timer,
}: Pick<PassContext, 'engineHome' | 'signal' | 'timer'>): Ffmpeg {
  /** Addresses of probed sound files whose clock doesn't begin at 0. */
  const startLate = new Set<string>();

  const start = async (tool: string, args: readonly string[], options: RunOptions): Promise<void> => {
    const signal = options.signal ? AbortSignal.any([passSignal, options.signal]) : passSignal;
    signal.throwIfAborted();
    const { onData, onSideData, onProgress, feeds = [] } = options;
    const used = [feeds[0], onData, true, onProgress, onSideData, ...feeds.slice(1)];
    const child = spawnBound(toolPath(engineHome, tool), guardInputs(args, absolute), {
      stdio: used.map((one) => (one ? 'pipe' : 'ignore')),
    });
    const kill = (): void => void child.kill('SIGKILL');
    signal.addEventListener('abort', kill, { once: true });
    const errors = createErrorReader();
    /** Readers and writers of ours that the child is waiting for. */
    let holdingUp = feeds.length;
    const whileHolding = async (change: 1 | -1, work: () => void | Promise<void>): Promise<void> => {
      holdingUp += change;
      try {
        await work();
      } finally {
        holdingUp -= change;
      }
    };
    const stall = watchForStall({
      pid: child.pid,
      readText: (path) => readFileSync(path, 'utf8'),
      isHeldUp: () => holdingUp > 0,
      onStall() {
        errors.take('\n[error] it made no progress\n');
        kill();
      },
    });
    const gone = new AbortController();
    for (const event of ['exit', 'error'] as const) child.once(event, () => gone.abort());
    const ended = new Promise<{ code: number | null; killedBy: string | null }>((resolve, reject) => {
      child.on('error', reject);
      child.on('close', (code, killedBy) => resolve({ code, killedBy }));
    });
    // Awaited only after the streams; without this handler a failed start would be an unhandled rejection.
    ended.catch(() => {});
    const readErrors = async (): Promise<void> => {
      for await (const chunk of child.stderr ?? []) errors.take(String(chunk));
    };
    const readData = async (): Promise<void> => {
      if (!onData) return;
      for await (const chunk of child.stdout ?? []) {
        stall.alive();
        await whileHolding(1, () => onData(chunk as Buffer));
      }
    };
    const writeData = async (feed: Feed, index: number): Promise<void> => {
      const counted: Feed = (write, signal) =>
        feed((chunk) => {
          stall.alive();
          return whileHolding(-1, () => write(chunk));
        }, signal);
      await feeding(child.stdio[pipeOf(index)] as Writable, counted, gone.signal);
      holdingUp--;
    };
    const readSideData = async (): Promise<void> => {
      if (onSideData) for await (const chunk of child.stdio[4] as Readable) onSideData(chunk as Buffer);
    };
    const streams = [
      readErrors(),
      readData(),
      readSideData(),
      onProgress &&
        readProgress(child.stdio[3] as Readable, (...written) => {
          stall.alive();
          onProgress(...written);
        }),
      ...feeds.map(writeData),
    ];
    try {
      // A reader or writer that fails must end the child, which else waits for it for ever.
      const failed = await Promise.all(streams).then(
        () => null,
        (error: unknown) => {
          kill();
          return error;
        },
      );
      const { code, killedBy } = await ended;
      signal.throwIfAborted();
      if (failed) throw failed;
      // Whatever the exit code, which is 0 when only the last bytes found no room; and ffmpeg doesn't always say where.
      const lines = errors.lines();
      if (lines.some(isDiskFull)) throw new FfmpegError([`${args.at(-1)}: No space left on device`]);
      if (lines.some(isTooLarge)) throw new FfmpegError([`${args.at(-1)}: File too large`]);
      if (code !== 0) throw new FfmpegError(lines, killedBy);
    } finally {
      stall.stop();
      signal.removeEventListener('abort', kill);
      const usage = errors.usage();
      if (usage) timer.ffmpegEnded(usage);
    }
  };

  const ask = async (path: string, question: readonly string[]): Promise<string> => {
    const chunks: Buffer[] = [];
    await start('ffprobe', ['-loglevel', 'level+error', ...question, '-i', fileUrl(path)], {
      onData: (chunk) => void chunks.push(chunk),
    });
    return Buffer.concat(chunks).toString('utf8');
  };

  return {
    run: (args, options = {}) => {
      const general = ['-hide_banner', '-nostdin', '-nostats', '-benchmark', '-loglevel', 'level+info', '-y'];
      if (options.onProgress) general.push('-progress', 'pipe:3', '-stats_period', '0.25');
      return start('ffmpeg', [...general, ...inputArgs(args, startLate)], options);
    },
    probe: async (path) => {
      const answer = await ask(path, ['-show_streams', '-show_format', '-of', 'json']);
      const facts = parseProbe(JSON.parse(answer) as ProbeAnswer);
      if (!facts.video && facts.startSec > 0) startLate.add(fileUrl(path));
      if (!facts.video || tellsItsTimes(facts)) return facts;
      const frames = ['-select_streams', String(facts.video.index), '-show_entries', 'packet=pts_time'];
      const times = await ask(path, [...frames, '-of', 'default=nokey=1:noprint_wrappers=1']);
      return withFrameTimes(facts, times.split('\n').map(Number.parseFloat).filter(Number.isFinite));
    },
    holdsAny: async (path, { startSec }, stretch) => {
      const [start, end] = [startSec + stretch.start, startSec + stretch.end];
      const packets = [
        '-read_intervals',
        `${start}%${end}`,
        '-show_entries',
        'packet=pts_time,duration_time',
      ];
      const lines = (await ask(path, [...packets, '-of', 'csv=print_section=0'])).split('\n');
      // The seek lands on an earlier key frame.
      return lines
        .map((line) => line.split(',').map(Number))
        .some(([at, length]) => at! + (length || 0) > start);
    },
  };
}
