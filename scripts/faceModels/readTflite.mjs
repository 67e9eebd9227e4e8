// Reads the operators and weights of a TensorFlow Lite file. The numbers are field numbers of its FlatBuffers schema.

function tableAt(bytes, at) {
  const fields = at - bytes.readInt32LE(at);
  const place = (field) => {
    const offset =
      4 + field * 2 < bytes.readUInt16LE(fields) ? bytes.readUInt16LE(fields + 4 + field * 2) : 0;
    return offset && at + offset;
  };
  const follow = (from) => from + bytes.readUInt32LE(from);
  const vector = (field) =>
    place(field) ? [follow(place(field)) + 4, bytes.readUInt32LE(follow(place(field)))] : [0, 0];
  const list = (field, read) => {
    const [first, length] = vector(field);
    return Array.from({ length }, (_, index) => read(first + index * 4));
  };
  return {
    byte: (field) => (place(field) ? bytes[place(field)] : 0),
    int: (field) => (place(field) ? bytes.readInt32LE(place(field)) : 0),
    table: (field) => (place(field) ? tableAt(bytes, follow(place(field))) : null),
    ints: (field) => list(field, (from) => bytes.readInt32LE(from)),
    tables: (field) => list(field, (from) => tableAt(bytes, follow(from))),
    /** A copy, since typed arrays need an aligned start. */
    data(field) {
      const [first, length] = vector(field);
      return Uint8Array.from(bytes.subarray(first, first + length)).buffer;
    },
  };
}

function fromFloat16(bits) {
  const [sign, exponent, fraction] = [bits >> 15 ? -1 : 1, (bits >> 10) & 31, (bits & 1023) / 1024];
  return sign * (exponent === 0 ? fraction * 2 ** -14 : (1 + fraction) * 2 ** (exponent - 15));
}

/** By the tensor's type: float32, float16, int32. */
const VALUES = [
  (data) => new Float32Array(data),
  (data) => Float32Array.from(new Uint16Array(data), fromFloat16),
  (data) => new Int32Array(data),
];

export function readTflite(bytes) {
  const model = tableAt(bytes, bytes.readUInt32LE(0));
  const codes = model.tables(1).map((code) => Math.max(code.byte(0), code.int(3)));
  const buffers = model.tables(4);
  const [graph] = model.tables(2);
  return {
    input: graph.ints(1)[0],
    outputs: graph.ints(2),
    tensors: graph.tables(0).map((tensor) => ({
      shape: tensor.ints(0),
      values: VALUES[tensor.byte(1)](buffers[tensor.int(2)].data(0)),
    })),
    operators: graph.tables(3).map((operator) => ({
      code: codes[operator.int(0)],
      inputs: operator.ints(1),
      output: operator.ints(2)[0],
      options: operator.table(4),
    })),
  };
}
