import type { Span } from '../records/time.ts';
import { ONSET_BIN_SEC, type OnsetEnvelope } from './onsets.ts';

const SILENT_DB = -90.3;

/** A stretch of a file that plays at `at` of the finished timeline. */
export interface EnvelopePiece extends Span {
  path: string;
  at: number;
}

const bin = (sec: number): number => Math.round(sec / ONSET_BIN_SEC);

/** The loudness of a finished timeline from that of its files; null when a file's isn't known. */
export function assembledEnvelope(
  pieces: readonly EnvelopePiece[],
  envelopes: ReadonlyMap<string, OnsetEnvelope>,
): OnsetEnvelope | null {
  const laid: { from: number; to: number; count: number; envelope: OnsetEnvelope }[] = [];
  for (const { path, start, end, at } of pieces) {
    const envelope = envelopes.get(path);
    if (!envelope) return null;
    laid.push({ from: bin(start), to: bin(at), count: Math.max(0, bin(end - start)), envelope });
  }
  const length = laid.reduce((most, { to, count }) => (count > 0 ? Math.max(most, to + count) : most), 0);
  const finished = new Float32Array(length).fill(SILENT_DB);
  for (const { from, to, count, envelope } of laid)
    for (let i = 0; i < count; i++) finished[to + i] = envelope[from + i] ?? SILENT_DB;
  return finished;
}
