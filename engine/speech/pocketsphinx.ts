import { existsSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { PassError } from '../protocol/pass.ts';
import { spawnBound } from '../protocol/spawnBound.ts';

/** A word as heard, in seconds of its utterance. */
export interface HeardWord {
  text: string;
  start: number;
  end: number;
}

export interface Utterance {
  name: string;
  words: HeardWord[];
}

const MODEL_FOLDERS = ['/usr/share/pocketsphinx/model/en-us', '/usr/local/share/pocketsphinx/model/en-us'];
const FRAMES_A_SECOND = 100;

/** Twice as fast as the program's own values, for the same number of wrong words. */
const SEARCH = ['-maxhmmpf', '3000', '-maxwpf', '5'];

const MISSING =
  'Speech recognition is not installed. Install the packages pocketsphinx and pocketsphinx-en-us and try again.';
const STOPPED = 'Speech recognition stopped before the end of the recording. Try again.';

/**
 * Acoustic score a frame below which an utterance is music or noise that only happened to match words. Speech, also
 * when badly heard, lies far above it.
 */
const SPEECH_SCORE = -37_500;

interface Segment extends HeardWord {
  frames: number;
  score: number;
}

/** A line of the program's backtrace: word, first and last frame, probability, acoustic score. */
const readSegment = (line: string): Segment | null => {
  const [, text, first, last, score] = /^(\S+)\s+(\d+)\s+(\d+)\s+[\d.]+\s+(-?\d+)\s/.exec(line) ?? [];
  // "<sil>", "[NOISE]" and their like are no words; "the(2)" is another way to say "the".
  if (!text || !score || /^[<[+]/.test(text)) return null;
  return {
    text: text.replace(/\(\d+\)$/, ''),
    start: Number(first) / FRAMES_A_SECOND,
    end: (Number(last) + 1) / FRAMES_A_SECOND,
    frames: Number(last) + 1 - Number(first),
    score: Number(score),
  };
};

/** Follows the program's log and hands on each utterance when it is finished. */
export function createLogReader(onUtterance: (utterance: Utterance) => void): (text: string) => void {
  let rest = '';
  let name = '';
  let segments: Segment[] = [];
  const read = (line: string): void => {
    const begun = /Decoding '(.*)'/.exec(line)?.[1];
    if (begun !== undefined) {
      name = begun;
      segments = [];
    } else if (line.includes('seconds speech') && line.includes(` ${name}: `)) {
      const frames = segments.reduce((sum, segment) => sum + segment.frames, 0);
      const score = segments.reduce((sum, segment) => sum + segment.score, 0);
      const words = score / frames > SPEECH_SCORE ? segments : [];
      onUtterance({
        name,
        words: words.map(({ text, start, end }) => ({ text, start, end })),
      });
    } else {
      const segment = readSegment(line);
      if (segment) segments.push(segment);
    }
  };
  return (text) => {
    const lines = (rest + text).split('\n');
    rest = lines.pop() ?? '';
    for (const line of lines) read(line);
  };
}

/** Recognises the sound files "<folder>/<name>.raw" one after another in one process, which loads its model once. */
export async function recognise(
  folder: string,
  names: readonly string[],
  signal: AbortSignal,
  onUtterance: (utterance: Utterance) => void,
): Promise<void> {
  const model = MODEL_FOLDERS.find((path) => existsSync(path));
  if (!model) throw new PassError('transcribe', MISSING);
  const list = join(folder, `${names[0]}.list`);
  await writeFile(list, names.map((name) => `${name}\n`).join(''));
  // After the last wait: a cancel that came meanwhile would never reach the child.
  signal.throwIfAborted();
  const [hmm, lm] = [join(model, 'en-us'), join(model, 'en-us.lm.bin')];
  const files = ['-ctl', list, '-cepdir', folder, '-cepext', '.raw', '-adcin', 'yes', '-hyp', '/dev/null'];
  const models = ['-hmm', hmm, '-lm', lm, '-dict', join(model, 'cmudict-en-us.dict')];
  // Its own removal of silence would shift the times of what follows.
  const answer = ['-remove_silence', 'no', '-backtrace', 'yes'];
  const child = spawnBound('pocketsphinx_batch', [...files, ...models, ...answer, ...SEARCH], {
    stdio: ['ignore', 'ignore', 'pipe'],
  });
  const kill = (): void => void child.kill('SIGKILL');
  signal.addEventListener('abort', kill, { once: true });
  try {
    let tail = '';
    const read = createLogReader(onUtterance);
    child.stderr?.on('data', (chunk) => {
      read(String(chunk));
      tail = (tail + chunk).slice(-2000);
    });
    const code = await new Promise<number | string | null>((resolve) => {
      child.on('error', (error: NodeJS.ErrnoException) => resolve(error.code ?? error.message));
      child.on('close', resolve);
    });
    signal.throwIfAborted();
    // 127: the launcher found no such program.
    if (code === 'ENOENT' || code === 127) throw new PassError('transcribe', MISSING);
    if (code !== 0) throw new PassError('transcribe', STOPPED, { cause: new Error(tail.trim()) });
  } finally {
    signal.removeEventListener('abort', kill);
  }
}
