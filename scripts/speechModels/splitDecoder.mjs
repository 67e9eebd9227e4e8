// The recogniser's decoder comes as one graph that repeats, for every token, work that depends only on the sound or on
// the weights. Cut in two and rewired, it gives the same tokens in half the time and memory:
// the "memory" model turns the encoded sound into keys and values once, the "step" model gives the next tokens. It
// takes the last tokens of several readings as if they followed each other, which costs little more than one token; a
// mask keeps each reading from seeing what only the others say.
import { decode, encode, valuesOf } from './protobuf.mjs';

// Field numbers of ONNX's schema.
const MODEL = { graph: 7 };
const GRAPH = { node: 1, name: 2, weight: 5, input: 11, output: 12 };
const NODE = { input: 1, output: 2, type: 4, attribute: 5 };
const ATTRIBUTE = { name: 1, integer: 3, graph: 6, integers: 8, kind: 20 };
const WEIGHT = { name: 8 };
const TYPE = { float: 1, int64: 7 };

const LAYERS = [0, 1, 2, 3, 4, 5, 6, 7];
const EMBEDDING = 'model.decoder.embed_tokens.weight';

const textsOf = (bytes, field) => valuesOf(decode(bytes), field).map(String);

const node = (type, inputs, outputs, ...attributes) =>
  encode([
    ...inputs.map((name) => [NODE.input, name]),
    ...outputs.map((name) => [NODE.output, name]),
    [NODE.type, type],
    ...attributes.map((attribute) => [NODE.attribute, attribute]),
  ]);

const integer = (name, value) => [
  [ATTRIBUTE.name, name],
  [ATTRIBUTE.integer, value],
  [ATTRIBUTE.kind, 2],
];
const integers = (name, values) => [
  [ATTRIBUTE.name, name],
  ...values.map((value) => [ATTRIBUTE.integers, value]),
  [ATTRIBUTE.kind, 7],
];

/** An input or output of any shape. */
const port = (name) =>
  encode([
    [1, name],
    [2, [[1, [[1, /_ids$|^count$/.test(name) ? TYPE.int64 : TYPE.float]]]]],
  ]);

/**
 * The model with only what leads from `inputs` to `outputs` in one branch of its graph. Of two nodes that make the
 * same value, the one in `rewired` counts.
 */
function extract(bytes, branchName, rewired, inputs, outputs) {
  const model = decode(bytes);
  const graph = decode(valuesOf(model, MODEL.graph)[0]);
  const branch = valuesOf(decode(valuesOf(graph, GRAPH.node)[0]), NODE.attribute)
    .map(decode)
    .find((attribute) => String(valuesOf(attribute, ATTRIBUTE.name)) === branchName);
  const nodes = [...valuesOf(decode(valuesOf(branch, ATTRIBUTE.graph)[0]), GRAPH.node), ...rewired];
  const makers = new Map(nodes.flatMap((one) => textsOf(one, NODE.output).map((name) => [name, one])));
  const needed = new Set(inputs);
  const kept = new Set();
  const need = (name) => {
    if (needed.has(name)) return;
    needed.add(name);
    const maker = makers.get(name);
    if (!maker) return;
    textsOf(maker, NODE.input).forEach(need);
    kept.add(maker);
  };
  outputs.forEach(need);
  const weights = valuesOf(graph, GRAPH.weight).filter((weight) =>
    needed.has(textsOf(weight, WEIGHT.name)[0]),
  );
  const part = [
    [GRAPH.name, branchName],
    ...[...kept].map((one) => [GRAPH.node, one]),
    ...weights.map((weight) => [GRAPH.weight, weight]),
    ...inputs.map((name) => [GRAPH.input, port(name)]),
    ...outputs.map((name) => [GRAPH.output, port(name)]),
  ];
  return encode(model.map(([field, value]) => [field, field === MODEL.graph ? part : value]));
}

const attention = (layer, value) => `/model/decoder/layers.${layer}/encoder_attn/${value}_output_0`;
const eachLayer = (name) => LAYERS.flatMap((layer) => [name(layer, 'key'), name(layer, 'value')]);
const MEMORY = eachLayer((layer, kind) => `past_key_values.${layer}.encoder.${kind}`);

export function memoryModel(bytes) {
  // Keys come already turned the way that the step multiplies them.
  const order = { key: [0, 2, 3, 1], value: [0, 2, 1, 3] };
  const byHead = (layer, kind) => [
    node('Reshape', [attention(layer, `${kind[0]}_proj/MatMul`), 'heads'], [`${kind}.${layer}`]),
    node(
      'Transpose',
      [`${kind}.${layer}`],
      [`past_key_values.${layer}.encoder.${kind}`],
      integers('perm', order[kind]),
    ),
  ];
  const rewired = [
    node('Constant', [], ['heads'], integers('value_ints', [0, 0, 8, 52])),
    ...eachLayer(byHead).flat(),
  ];
  return extract(bytes, 'else_branch', rewired, ['encoder_hidden_states'], MEMORY);
}

export function stepModel(bytes) {
  const self = (layer, value) => `/model/decoder/layers.${layer}/self_attn/${value}_output_0`;
  const rewired = [
    // Scales the few queries instead of all keys.
    ...LAYERS.flatMap((layer) => [
      node('Mul', [attention(layer, 'Mul'), attention(layer, 'Sqrt_2')], [`query.${layer}`]),
      node(
        'MatMul',
        [`query.${layer}`, `past_key_values.${layer}.encoder.key`],
        [attention(layer, 'MatMul')],
      ),
      // Of the tokens so far, only those that an open reading still says.
      ...[
        ['key', 'Concat_8'],
        ['value', 'Transpose_1'],
      ].flatMap(([kind, added]) => [
        node(
          'Gather',
          [`past_key_values.${layer}.decoder.${kind}`, 'kept_ids'],
          [`kept.${layer}.${kind}`],
          integer('axis', 2),
        ),
        node(
          'Concat',
          [`kept.${layer}.${kind}`, self(layer, added)],
          [`present.${layer}.decoder.${kind}`],
          integer('axis', 2),
        ),
      ]),
      node('Mul', [self(layer, 'Mul_4'), self(layer, 'Sqrt_1')], [`self.query.${layer}`]),
      node('MatMul', [`self.query.${layer}`, self(layer, 'Transpose_3')], [self(layer, 'MatMul')]),
      node('Add', [self(layer, 'MatMul'), 'mask'], [self(layer, 'Add_2')]),
    ]),
    // One position for all the tokens that come in, since each continues another reading.
    node(
      'MatMul',
      ['/model/decoder/rotary_emb/Cast_1_output_0', 'position'],
      ['/model/decoder/rotary_emb/MatMul_output_0'],
    ),
    // Scores the vocabulary in whole numbers, instead of turning its 13 million weights into fractions each time.
    node('DynamicQuantizeLinear', ['/model/decoder/norm/Mul_output_0'], ['last', 'last.scale', 'last.zero']),
    node(
      'MatMulInteger',
      ['last', `${EMBEDDING}_transposed_quantized`, 'last.zero', `${EMBEDDING}_merged_0_zero_point`],
      ['scores'],
    ),
    node('Cast', ['scores'], ['scores.float'], integer('to', TYPE.float)),
    node('Mul', ['last.scale', `${EMBEDDING}_merged_0_scale`], ['scores.scale']),
    node('Mul', ['scores.float', 'scores.scale'], ['logits']),
    node('LogSoftmax', ['logits'], ['log_probabilities'], integer('axis', 2)),
    node('TopK', ['log_probabilities', 'count'], ['next_log_probabilities', 'next_ids']),
  ];
  const past = eachLayer((layer, kind) => `past_key_values.${layer}.decoder.${kind}`);
  const present = eachLayer((layer, kind) => `present.${layer}.decoder.${kind}`);
  const inputs = ['input_ids', 'position', 'mask', 'count', 'kept_ids', ...past, ...MEMORY];
  return extract(bytes, 'then_branch', rewired, inputs, ['next_log_probabilities', 'next_ids', ...present]);
}
