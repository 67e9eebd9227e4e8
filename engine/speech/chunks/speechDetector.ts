import { loadModel } from '../../neural/loadModel.ts';
import { SAMPLE_RATE } from '../readSound.ts';
import { type SoundWindow, WINDOW } from './chunk.ts';

/** The model wants the end of the window before as well. */
const CONTEXT = 64;
/** The model misses quiet speech, so quiet sound is raised towards this power, by at most 30 dB. */
const USUAL_POWER = 0.01;
const MOST_GAIN = 32;
/** How much of the recent loudest moment still counts one window later: 1 dB less each second. */
const FADE = 0.993;

interface SpeechDetector {
  /** The whole windows that these samples complete. */
  take(samples: Float32Array): Promise<SoundWindow[]>;
  release(): Promise<void>;
}

export async function createSpeechDetector(): Promise<SpeechDetector> {
  const model = await loadModel('speech-detector.onnx');
  const sr = model.integers([SAMPLE_RATE], []);
  let state = model.floats(new Float32Array(2 * 128), [2, 1, 128]);
  const heard = new Float32Array(CONTEXT + WINDOW);
  const input = model.floats(heard, [1, heard.length]);
  let loudest = 0;
  let rest = new Float32Array(0);

  const judge = async (samples: Float32Array): Promise<SoundWindow> => {
    let power = 0;
    for (let at = 0; at < WINDOW; at++) power += samples[at]! ** 2 / WINDOW;
    loudest = Math.max(power, loudest * FADE);
    const gain = Math.min(MOST_GAIN, Math.sqrt(Math.max(1, USUAL_POWER / loudest)));
    heard.copyWithin(0, WINDOW);
    for (let at = 0; at < WINDOW; at++) heard[CONTEXT + at] = samples[at]! * gain;
    const { output, stateN } = await model.run({ input, state, sr });
    state = stateN!;
    return { samples, power, speech: output!.data[0] as number };
  };

  return {
    async take(samples) {
      const all = new Float32Array(rest.length + samples.length);
      all.set(rest);
      all.set(samples, rest.length);
      const windows: SoundWindow[] = [];
      for (let at = 0; at + WINDOW <= all.length; at += WINDOW)
        windows.push(await judge(all.subarray(at, at + WINDOW)));
      rest = all.subarray(windows.length * WINDOW);
      return windows;
    },
    release: model.release,
  };
}
