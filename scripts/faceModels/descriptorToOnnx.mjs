// Builds the network that tells faces apart (a ResNet that maps a face to 128 numbers) from its bare weights.
import { readFileSync } from 'node:fs';
import { createOnnxGraph, transposed } from './onnxGraph.mjs';

const SIDE = 150;
/** After the first convolution. A block whose name holds "down" halves the picture. */
const BLOCKS =
  `32_1 32_2 32_3 64_down 64_1 64_2 64_3 128_down 128_1 128_2 256_down 256_1 256_2 256_down_out`.split(' ');

function readWeights(bytes, manifest) {
  let at = 0;
  const entries = manifest.map(({ name, shape, quantization }) => {
    const values = new Float32Array(shape.reduce((a, b) => a * b));
    for (let i = 0; i < values.length; i++)
      values[i] = quantization
        ? bytes[at + i] * quantization.scale + quantization.min
        : bytes.readFloatLE(at + i * 4);
    at += values.length * (quantization ? 1 : 4);
    return [name, { shape, values }];
  });
  return Object.fromEntries(entries);
}

export function descriptorToOnnx(bytes, path) {
  const [manifest] = JSON.parse(readFileSync(path.replace('.bin', '-weights_manifest.json'), 'utf8'));
  const weights = readWeights(bytes, manifest.weights);
  const { input, node, constant, padEnd, finish } = createOnnxGraph([1, 3, SIDE, SIDE]);

  /** A convolution with the scaling that follows it folded in. */
  const conv = (value, name, halves) => {
    const [filters, bias, scale, shift] = ['conv/filters', 'conv/bias', 'scale/weights', 'scale/biases'].map(
      (part) => weights[`${name}/${part}`],
    );
    const scaled = filters.values.map((weight, i) => weight * scale.values[i % scale.values.length]);
    const offset = bias.values.map((one, i) => one * scale.values[i] + shift.values[i]);
    const kernel = constant(...transposed(scaled, filters.shape, [3, 2, 0, 1]));
    return node(
      'Conv',
      [value, kernel, constant(offset)],
      halves ? { strides: [2, 2] } : { auto_pad: 'SAME_UPPER' },
    );
  };
  const relu = (value) => node('Relu', [value]);

  let value = node('MaxPool', [relu(conv(input, 'conv32_down', true))], {
    kernel_shape: [3, 3],
    strides: [2, 2],
  });
  let side = 35;
  for (const block of BLOCKS) {
    const halves = block.includes('down');
    let branch = conv(relu(conv(value, `conv${block}/conv1`, halves)), `conv${block}/conv2`, false);
    if (halves) {
      const [, , before, after] = weights[`conv${block}/conv1/conv/filters`].shape;
      value = padEnd(node('AveragePool', [value], { kernel_shape: [2, 2], strides: [2, 2] }), after - before);
      // Of an even side the convolution leaves one row and column fewer than the pooling.
      if (side % 2 === 0) branch = padEnd(branch, 0, 1, 1);
      side = Math.floor(side / 2);
    }
    value = relu(node('Add', [value, branch]));
  }
  const pooled = node('Flatten', [node('GlobalAveragePool', [value])]);
  return finish({ descriptor: node('MatMul', [pooled, constant(weights.fc.values, weights.fc.shape)]) });
}
