import { readFile } from 'node:fs/promises';
import { builtFile } from '../../neural/builtFile.ts';
import { loadModel, type Tensor } from '../../neural/loadModel.ts';
import { SAMPLE_RATE } from '../readSound.ts';
import { bestReading, END, READINGS, type ReadOn, scoreOf } from './bestReading.ts';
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

/** Nobody speaks faster, not even in digits, of which each is a token. */
const TOKENS_A_SECOND = 10;
/** Added to what a reading doesn't say, this leaves it out of sight. */
const HIDDEN = -1e9;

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

    const readOn: ReadOn = async (open, kept) => {
      const given = kept.length + open.length;
      const mask = new Float32Array(open.length * given).fill(HIDDEN);
      for (const [row, { places }] of open.entries())
        for (const place of places) mask[row * given + place] = 0;
      const outputs = await step.run({
        ...inputs,
        input_ids: step.integers(
          open.map(({ tokens }) => tokens.at(-1)!),
          [1, open.length],
        ),
        position: step.floats(new Float32Array([open[0]!.tokens.length - 1]), [1, 1, 1]),
        mask: step.floats(mask, [open.length, given]),
        count: step.integers([READINGS], [1]),
        kept_ids: step.integers(kept, [kept.length]),
      });
      for (const name of pastNames) inputs[name] = outputs[name.replace('past_key_values', 'present')]!;
      const tokens = outputs.next_ids!.data as BigInt64Array;
      const logProbabilities = outputs.next_log_probabilities!.data as Float32Array;
      return open.map((_, row) =>
        Array.from({ length: READINGS }, (_, at) => ({
          token: Number(tokens[row * READINGS + at]),
          logProbability: logProbabilities[row * READINGS + at]!,
        })),
      );
    };

    const reading = await bestReading(readOn, 4 + (samples.length / SAMPLE_RATE) * TOKENS_A_SECOND);
    const { tokens } = reading;
    const said = tokens.slice(0, tokens.length - repeatedTail(tokens)).filter((token) => token > END);
    return {
      text: textOf(said.map((token) => vocabulary[token] ?? '')),
      confidence: Math.exp(scoreOf(reading)),
      stuck: tokens.at(-1) !== END,
    };
  };
}
