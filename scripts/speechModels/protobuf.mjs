// Protocol buffers without a schema: a message is a list of [field number, whole number or bytes].

const varint = (value) => (value < 128 ? [value] : [(value % 128) + 128, ...varint(Math.floor(value / 128))]);

/** One level deep. Only for messages whose fields are all whole numbers, texts or messages. */
export function decode(bytes) {
  let at = 0;
  const number = () => {
    const byte = bytes[at++];
    return byte < 128 ? byte : byte - 128 + 128 * number();
  };
  const fields = [];
  while (at < bytes.length) {
    const [key, value] = [number(), number()];
    const isBytes = key % 8 === 2;
    fields.push([key >> 3, isBytes ? bytes.subarray(at, at + value) : value]);
    if (isBytes) at += value;
  }
  return fields;
}

/** A value may also be a text, or a message as a list. */
export const encode = (fields) =>
  Buffer.concat(
    fields.flatMap(([field, value]) => {
      if (typeof value === 'number') return Buffer.from([...varint(field * 8), ...varint(value)]);
      const body = Array.isArray(value) ? encode(value) : Buffer.from(value);
      return [Buffer.from([...varint(field * 8 + 2), ...varint(body.length)]), body];
    }),
  );

export const valuesOf = (fields, wanted) =>
  fields.flatMap(([field, value]) => (field === wanted ? [value] : []));
