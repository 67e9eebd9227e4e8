import { isSafeFamily } from '../../shared/looks/lookValidation.ts';

/** The first four bytes of TrueType, OpenType and collection files. */
const SIGNATURES = new Set(['00010000', '74727565', '4f54544f', '74746366']);

/** A broken download answers with a page or half a file; a look that keeps it would fail every export. */
export function isFont(bytes: Buffer): boolean {
  if (bytes.length < 12 || !SIGNATURES.has(bytes.toString('hex', 0, 4))) return false;
  if (bytes.toString('latin1', 0, 4) === 'ttcf') return true;
  const tables = bytes.readUInt16BE(4);
  for (let index = 0; index < tables; index++) {
    const record = 12 + index * 16;
    if (record + 16 > bytes.length) return false;
    if (bytes.readUInt32BE(record + 8) + bytes.readUInt32BE(record + 12) > bytes.length) return false;
  }
  return tables > 0;
}

const FAMILY_ID = 1;
const TYPOGRAPHIC_FAMILY_ID = 16;
const WINDOWS = 3;

const swapUtf16 = (bytes: Buffer): string =>
  Buffer.from(bytes.subarray(0, bytes.length & ~1))
    .swap16()
    .toString('utf16le')
    .replace(/\0+$/, '');

/** The family name written in a font file, or null. */
export function readFamilyName(bytes: Buffer): string | null {
  let best: { score: number; name: string } | null = null;
  try {
    const tables = bytes.readUInt16BE(4);
    let table = 0;
    for (let index = 0; index < tables && table === 0; index++) {
      const record = 12 + index * 16;
      if (bytes.toString('latin1', record, record + 4) === 'name') table = bytes.readUInt32BE(record + 8);
    }
    if (table === 0) return null;
    const count = bytes.readUInt16BE(table + 2);
    const storage = table + bytes.readUInt16BE(table + 4);
    for (let index = 0; index < count; index++) {
      const record = table + 6 + index * 12;
      const platform = bytes.readUInt16BE(record);
      const id = bytes.readUInt16BE(record + 6);
      if (id !== FAMILY_ID && id !== TYPOGRAPHIC_FAMILY_ID) continue;
      const start = storage + bytes.readUInt16BE(record + 10);
      const text = bytes.subarray(start, start + bytes.readUInt16BE(record + 8));
      const name = platform === WINDOWS || platform === 0 ? swapUtf16(text) : text.toString('latin1');
      const score = (id === TYPOGRAPHIC_FAMILY_ID ? 2 : 0) + (platform === WINDOWS ? 1 : 0);
      if (name && score > (best?.score ?? -1)) best = { score, name };
    }
  } catch {
    // The tables point outside the file.
    return null;
  }
  return best?.name ?? null;
}

/** The name under which a look keeps a font. With a quote in it, the look's gate would drop the font at the export. */
export const familyOf = (bytes: Buffer, otherwise: string): string =>
  [...(readFamilyName(bytes) ?? otherwise)].map((char) => (isSafeFamily(char) ? char : '_')).join('');
