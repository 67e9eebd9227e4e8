import { readFile } from 'node:fs/promises';
import { builtFile } from '../../neural/builtFile.ts';
import { loadModel, type Tensor } from '../../neural/loadModel.ts';
import { SAMPLE_RATE } from '../readSound.ts';
import { repeatedTail } from './repeatedTail.ts';

export interface Recognition {
  /** With capitals and punctuation, mostly; numbers as digits. */
  text: string;
  /** The geometric mean of the tokens' probabilities, 0 to 1. */
  confidence: number;
  /** The model went round in a circle and was stopped: what was said after that is missing. */
  stuck: boolean;
}

export type Recognise = (samples: Float32Array) => Promise<Recognition>;

const START = 1;
const END = 2;
/** Nobody speaks faster, not even in digits, of which each is a token. */
const TOKENS_A_SECOND = 10;

function likeliest(logits: Float32Array): { token: number; logProbability: number } {
  let token = 0;
  for (let other = 1; other < logits.length; other++) if (logits[other]! > logits[token]!) token = other;
  const top = logits[token]!;
  let sum = 0;
  for (let other = 0; other < logits.length; other++)
    if (logits[other]! > top - 10) sum += Math.exp(logits[other]! - top);
  return { token, logProbability: -Math.log(sum) };
}

/** A token is a piece of text with "▁" for a space, or one byte of a rare letter. */
function textOf(pieces: readonly string[]): string {
  const bytes = pieces.map((piece) =>
    /^<0x..>$/.test(piece) ? Buffer.from(piece.slice(3, 5), 'hex') : Buffer.from(piece.replaceAll('▁', ' ')),
  );
  return Buffer.concat(bytes).toString().replaceAll('\uFFFD', '').trim();
}

/** The speech model (Moonshine base): it encodes a sound, then writes what it hears token by token. */
export async function loadRecogniser(): Promise<Recognise> {
  const load = (part: string) => loadModel(`speech-${part}.onnx`, { keepsMemory: false });
  const [encoder, memory, step] = [await load('encoder'), await load('memory'), await load('step')];
  const vocabulary: string[] = JSON.parse(await readFile(builtFile('models/speech-vocabulary.json'), 'utf8'));
  const pastNames = step.inputNames.filter((name) => name.includes('.decoder.'));

  return async (samples) => {
    const encoded = await encoder.run({ input_values: encoder.floats(samples, [1, samples.length]) });
    const inputs: Record<string, Tensor> = await memory.run({
      encoder_hidden_states: encoded.last_hidden_state!,
    });
    for (const name of pastNames) inputs[name] = step.floats(new Float32Array(0), [1, 8, 0, 52]);

    const tokens: number[] = [];
    const most = 4 + (samples.length / SAMPLE_RATE) * TOKENS_A_SECOND;
    let [logSum, steps, ended] = [0, 0, false];
    while (!ended && tokens.length < most && repeatedTail(tokens) === 0) {
      const outputs = await step.run({
        ...inputs,
        input_ids: step.integers([tokens.at(-1) ?? START], [1, 1]),
      });
      for (const name of pastNames) inputs[name] = outputs[name.replace('past_key_values', 'present')]!;
      const { token, logProbability } = likeliest(outputs.logits!.data as Float32Array);
      logSum += logProbability;
      steps += 1;
      if (token === END) ended = true;
      else tokens.push(token);
    }
    const said = tokens.slice(0, tokens.length - repeatedTail(tokens)).filter((token) => token > END);
    return {
      text: textOf(said.map((token) => vocabulary[token] ?? '')),
      confidence: Math.exp(logSum / steps),
      stuck: !ended,
    };
  };
}
