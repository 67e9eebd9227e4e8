// Writes an ONNX model (opset 13). The numbers are the field numbers of ONNX's protocol buffer schema.

const varint = (value) => (value < 128 ? [value] : [(value % 128) + 128, ...varint(Math.floor(value / 128))]);
const integer = (field, value) => Buffer.from([...varint(field * 8), ...varint(value)]);
const nested = (field, ...parts) => {
  const body = Buffer.concat(parts.map((part) => Buffer.from(part)));
  return Buffer.concat([Buffer.from([...varint(field * 8 + 2), ...varint(body.length)]), body]);
};

const FLOAT = 1;
const INT64 = 7;

function attribute([name, value]) {
  if (Array.isArray(value))
    return nested(5, nested(1, name), ...value.map((one) => integer(8, one)), integer(20, 7));
  if (typeof value === 'string') return nested(5, nested(1, name), nested(4, value), integer(20, 3));
  return nested(5, nested(1, name), integer(3, value), integer(20, 2));
}

/** A dimension given as text is free. */
function floatValue(field, name, shape) {
  const dims = shape?.map((dim) => nested(1, typeof dim === 'string' ? nested(2, dim) : integer(1, dim)));
  return nested(
    field,
    nested(1, name),
    nested(2, nested(1, integer(1, FLOAT), ...(dims ? [nested(2, ...dims)] : []))),
  );
}

/** A graph with one input, named "picture". `node` and `constant` answer the name of the value that they add. */
export function createOnnxGraph(inputShape) {
  const parts = [nested(2, 'graph'), floatValue(11, 'picture', inputShape)];
  const node = (type, inputs, attributes = {}, name = `value${parts.length}`) => {
    const wires = [...inputs.map((input) => nested(1, input)), nested(2, name)];
    parts.push(nested(1, ...wires, nested(4, type), ...Object.entries(attributes).map(attribute)));
    return name;
  };
  const constant = (values, shape = [values.length]) => {
    const name = `constant${parts.length}`;
    const type = integer(2, values instanceof BigInt64Array ? INT64 : FLOAT);
    const data = new Uint8Array(values.buffer, values.byteOffset, values.byteLength);
    parts.push(nested(5, ...shape.map((dim) => integer(1, dim)), type, nested(8, name), nested(9, data)));
    return name;
  };
  return {
    input: 'picture',
    node,
    constant,
    /** Adds zeros after the last channel, row and column. */
    padEnd: (value, channels, rows = 0, columns = 0) =>
      node('Pad', [value, constant(BigInt64Array.from([0, 0, 0, 0, 0, channels, rows, columns], BigInt))]),
    /** The file, with these values as its named outputs. */
    finish(outputs) {
      for (const [name, value] of Object.entries(outputs))
        parts.push(floatValue(12, node('Identity', [value], {}, name)));
      return Buffer.concat([integer(1, 7), nested(8, integer(2, 13)), nested(7, ...parts)]);
    },
  };
}

/** The values of a four-dimensional array with its axes in another order, and their new shape. */
export function transposed(values, shape, order) {
  const steps = order.map((axis) => shape.slice(axis + 1).reduce((a, b) => a * b, 1));
  const size = order.map((axis) => shape[axis]);
  const out = new Float32Array(values.length);
  let at = 0;
  for (let a = 0; a < size[0]; a++)
    for (let b = 0; b < size[1]; b++)
      for (let c = 0; c < size[2]; c++)
        for (let d = 0; d < size[3]; d++)
          out[at++] = values[a * steps[0] + b * steps[1] + c * steps[2] + d * steps[3]];
  return [out, size];
}
