import { expect, test } from 'vitest';
import { assembledEnvelope } from './assembledEnvelope.ts';
import { RmsDbStream } from './rmsDbStream.ts';

test('bins follow the pieces; what a file lacks is silent', () => {
  const envelopes = new Map([['a', [-10, -20, -30, -40]]]);
  const pieces = [
    { path: 'a', start: 0.02, end: 0.05, at: 0 },
    { path: 'a', start: 0, end: 0.01, at: 0.04 },
  ];
  const laid = assembledEnvelope(pieces, envelopes)!;
  expect(Array.from(laid, (db) => Math.round(db))).toEqual([-30, -40, -90, -90, -10]);
  expect(assembledEnvelope([{ path: 'b', start: 0, end: 1, at: 0 }], envelopes)).toBeNull();
});

test('loudness is the same however the samples are cut into chunks', () => {
  const samples = Int16Array.from({ length: 400 }, (_, i) => (i < 160 ? 0 : i % 2 ? 16384 : -16384));
  const bytes = new Uint8Array(samples.buffer);
  const bins = [1, 3, 800].map((size) => {
    const stream = new RmsDbStream();
    for (let at = 0; at < bytes.length; at += size) stream.push(bytes.subarray(at, at + size));
    return Array.from(stream.end(), (db) => Math.round(db * 10) / 10);
  });
  expect(bins).toEqual(Array(3).fill([-90.3, -6, -6]));
});
