// Translates the face detector and the face mesh from TensorFlow Lite to ONNX, so that one runtime serves the engine.
import { createOnnxGraph, transposed } from './onnxGraph.mjs';
import { readTflite } from './readTflite.mjs';

const [ADD, CONV, DEPTHWISE_CONV, DEQUANTIZE, MAX_POOL, RELU, RESHAPE, RESIZE, PAD, PRELU] = [
  0, 3, 4, 6, 17, 19, 22, 23, 34, 54,
];

const windowOf = (options) => ({
  auto_pad: options.byte(0) === 0 ? 'SAME_UPPER' : 'VALID',
  strides: [options.int(2), options.int(1)],
});

/**
 * The model takes channels first, and ends before its reshapes, so that it works on pictures of any size.
 * `outputNames` follow the order of the file's outputs.
 */
export function tfliteToOnnx(bytes, inputShape, outputNames) {
  const { input, outputs, tensors, operators } = readTflite(bytes);
  const graph = createOnnxGraph(inputShape);
  const { node, constant, padEnd, finish } = graph;
  const names = new Map([[input, graph.input]]);
  const scaled = (value, factors) =>
    node('Conv', [value, constant(factors, [factors.length, 1, 1, 1])], { group: factors.length });

  const translate = ({ code, inputs, output, options }) => {
    const value = names.get(inputs[0]);
    const [first, second, third] = inputs.map((index) => tensors[index]);
    const channels = first.shape[3];
    switch (code) {
      case CONV:
      case DEPTHWISE_CONV: {
        const weights = transposed(second.values, second.shape, code === CONV ? [0, 3, 1, 2] : [3, 0, 1, 2]);
        const group = code === CONV ? 1 : channels;
        return node('Conv', [value, constant(...weights), constant(third.values)], {
          ...windowOf(options),
          group,
        });
      }
      case ADD:
        return node('Add', [value, names.get(inputs[1])]);
      case RELU:
        return node('Relu', [value]);
      case MAX_POOL:
        return node('MaxPool', [value], {
          ...windowOf(options),
          kernel_shape: [options.int(4), options.int(3)],
        });
      case RESIZE:
        return node('Resize', [value, '', constant(Float32Array.of(1, 1, 2, 2))], { mode: 'linear' });
      case RESHAPE:
        return value;
      case PAD:
        return padEnd(value, tensors[output].shape[3] - channels);
      // Not the runtime's own PRelu: it reorders all values twice, which doubles the mesh's time.
      case PRELU: {
        const positive = scaled(
          node('Relu', [value]),
          second.values.map((slope) => 1 - slope),
        );
        return node('Add', [scaled(value, second.values), positive]);
      }
      default:
        throw new Error(`TensorFlow Lite operator ${code} is not supported.`);
    }
  };
  for (const operator of operators) {
    if (operator.code === DEQUANTIZE) tensors[operator.output] = tensors[operator.inputs[0]];
    else names.set(operator.output, translate(operator));
  }
  return finish(Object.fromEntries(outputNames.map((name, index) => [name, names.get(outputs[index])])));
}
