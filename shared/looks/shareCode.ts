import type { StylePreset } from '../records/looks.ts';
import { isPlainObj } from './lookKeys.ts';
import { isStylePreset } from './presetConfig.ts';

const MAGIC = 'TXP1:';

const toBase64 = (text: string): string => {
  let binary = '';
  for (const byte of new TextEncoder().encode(text)) binary += String.fromCharCode(byte);
  return btoa(binary);
};

const fromBase64 = (body: string): string =>
  new TextDecoder().decode(Uint8Array.from(atob(body), (char) => char.charCodeAt(0)));

/** One line of text that carries styles from one installation to another. */
export const encodePresets = (presets: readonly StylePreset[]): string =>
  MAGIC + toBase64(JSON.stringify({ v: 1, presets: presets.map(({ name, config }) => ({ name, config })) }));

/** The styles of a pasted code, or null when it holds none. */
export function decodePresets(code: string): StylePreset[] | null {
  const text = code.trim();
  const body = text.startsWith(MAGIC) ? text.slice(MAGIC.length) : text;
  try {
    const parsed: unknown = JSON.parse(fromBase64(body));
    const entries = isPlainObj(parsed) ? parsed.presets : parsed;
    if (!Array.isArray(entries)) return null;
    const presets = entries.filter(isStylePreset);
    return presets.length > 0 ? presets : null;
  } catch {
    return null;
  }
}
