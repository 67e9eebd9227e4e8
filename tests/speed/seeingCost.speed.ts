// What the pass "reframe" costs against only decoding the same 1080p stretch, and what it holds in memory.
// TESSARY_SEEING_MINUTES sets the length of the long recording.
import { execFileSync, spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { machineFacts, resourceBudget } from '../../main/engine/budget.ts';
import { seeingPass } from '../drivers/passes/seeingPasses.ts';
import { type Person, realPeople } from '../fixtures/realPeople.ts';

/**
 * Unset, 0 and text that is no number all give 4, because NaN and 0 are falsy.
 */
const MINUTES = Number(process.env.TESSARY_SEEING_MINUTES) || 4;
const threads = resourceBudget(machineFacts()).analysisThreads;
const scratch = mkdtempSync(join(tmpdir(), 'seeing-'));

/**
 * The left one talks from 0 to 6 s and the right one from 6 to 12 s, so the talker also changes at
 * each seam of the loop.
 */
const people: Person[] = [
  { who: 'headset', size: 0.6, x: 0.25, talks: [{ start: 0, end: 6 }] },
  { who: 'glasses', size: 0.6, x: 0.75, talks: [{ start: 6, end: 12 }] },
];

/** The same twelve seconds again and again. */
async function recording(minutes: number, megabits: number): Promise<string> {
  const film = await realPeople({
    width: 1920,
    height: 1080,
    megabits,
    shots: [{ seconds: 12, wall: '0x405060', people }],
  });
  const path = join(scratch, `${minutes}-${megabits}.mp4`);
  // The count is of repeats after the first run: one minute gives 4, so the 12 s play five times
  // and make 60 s. Copying the stream keeps the bit rate that the film was made with.
  execFileSync('ffmpeg', [
    '-v',
    'error',
    '-y',
    '-stream_loop',
    `${minutes * 5 - 1}`,
    '-i',
    film,
    '-c',
    'copy',
    path,
  ]);
  return path;
}

/** With one thread, which takes the least processor time. */
function decodingSec(path: string): number {
  const { stderr } = spawnSync('ffmpeg', ['-benchmark', '-threads', '1', '-i', path, '-f', 'null', '-'], {
    encoding: 'utf8',
  });
  // ffmpeg writes this line to stderr because of -benchmark. The first place skips the whole
  // match; without the line the match is null and the destructuring throws.
  const [, user, system] = /utime=([\d.]+)s stime=([\d.]+)s/.exec(stderr)!;
  return Number(user) + Number(system);
}

async function measure(input: string) {
  const peakFile = join(scratch, 'peak');
  // The peak is known only when the process ends, and an exit handler can't wait for anything, so
  // the write is synchronous. maxRSS counts kilobytes, hence the division by 1024 further down.
  const notePeak = `process.on('exit',()=>fs.writeFileSync('${peakFile}',''+process.resourceUsage().maxRSS))`;
  // NODE_OPTIONS is split at spaces, so the script is percent-encoded. encodeURIComponent leaves
  // apostrophes as they are, which is why they are replaced separately.
  const preload = `data:text/javascript,${encodeURIComponent(`import fs from 'node:fs';${notePeak}`).replaceAll("'", '%27')}`;
  const env = { LUMVEX_THREADS: `${threads}`, NODE_OPTIONS: `--import=${preload}` };
  const { timing } = await seeingPass('reframe', { input }, env);
  const decoders = timing.ffmpeg.utime_s + timing.ffmpeg.stime_s;
  // The decoders' time is added to that of the process, so that a caller gets the engine's own
  // part back as cpu less decoders.
  return {
    wall: timing.wall_s,
    decoders,
    cpu: timing.process_cpu_s + decoders,
    peakMb: Number(readFileSync(peakFile, 'utf8')) / 1024,
  };
}

try {
  for (const megabits of [3, 8]) {
    const input = await recording(1, megabits);
    const bare = decodingSec(input);
    const { wall, cpu, decoders, peakMb } = await measure(input);
    // With 10 s of bare decoding and 25 processor seconds in the pass, the first figure is 2.50.
    // If the pass took 5 s on the clock, it kept 5.0 cores busy on average.
    console.log(
      `a minute of two talkers at ${megabits} Mbit/s: ${(cpu / bare).toFixed(2)} times the ${bare.toFixed(1)} s of decoding ` +
        `(ffmpeg ${decoders.toFixed(1)} s, engine ${(cpu - decoders).toFixed(1)} s); ready after ${wall.toFixed(1)} s ` +
        `on ${(cpu / wall).toFixed(1)} cores with a budget of ${threads}; the engine held ${peakMb.toFixed(0)} MB`,
    );
  }
  // The bit rate is that of the first short recording, so a higher peak here points to memory that
  // grows with the length.
  const long = await measure(await recording(MINUTES, 3));
  console.log(
    `${MINUTES} minutes at 3 Mbit/s: ${(long.cpu / MINUTES).toFixed(1)} processor s a minute; the engine held ${long.peakMb.toFixed(0)} MB`,
  );
} finally {
  rmSync(scratch, { recursive: true, force: true });
}
