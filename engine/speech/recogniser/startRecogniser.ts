import { builtFile } from '../../neural/builtFile.ts';
import { PassError } from '../../protocol/pass.ts';
import { spawnBound } from '../../protocol/spawnBound.ts';
import type { Recognise, Recognition } from './loadRecogniser.ts';

interface Recogniser {
  /** One sound at a time. */
  recognise: Recognise;
  /** Settles when its process is gone. */
  stop(): Promise<void>;
}

const STOPPED = 'Speech recognition stopped before the end of the recording. Try again.';

/** A recogniser in a process of its own: it takes one core, and unlike a thread it can be ended in mid-thought. */
export function startRecogniser(signal: AbortSignal): Recogniser {
  signal.throwIfAborted();
  const child = spawnBound(process.execPath, ['--expose-gc', builtFile('lumvex-engine/speechWorker.mjs')], {
    stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
    serialization: 'advanced',
    signal,
    killSignal: 'SIGKILL',
  });
  let errors = '';
  const note = (text: unknown): void => {
    errors = (errors + text).slice(-2000);
  };
  child.stderr?.on('data', note);
  child.on('error', note);
  let fail = (): void => {};
  let gone = false;
  const closed = new Promise<void>((resolve) =>
    child.on('close', (code, killedBy) => {
      note(`\nended with ${killedBy ?? code}`);
      gone = true;
      fail();
      resolve();
    }),
  );
  return {
    recognise: (samples) =>
      new Promise((resolve, reject) => {
        fail = () => reject(new PassError('transcribe', STOPPED, { cause: new Error(errors.trim()) }));
        if (gone) return fail();
        child.once('message', (answer) => resolve(answer as Recognition));
        child.send(samples);
      }),
    stop() {
      child.kill('SIGKILL');
      return closed;
    },
  };
}
