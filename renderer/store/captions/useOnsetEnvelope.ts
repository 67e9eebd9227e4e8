/*
 * Loads onset envelopes by file path into React state and serves them for one file or for an
 * assembled cut. A result is handed out only under the key of the paths it was loaded for.
 */
import { useEffect, useMemo, useState } from 'react';
import { assembledEnvelope, type EnvelopePiece } from '../../../shared/caption/assembledEnvelope.ts';
import type { OnsetEnvelope } from '../../../shared/caption/onsets.ts';
import { loadOnsetEnvelope } from '../../lib/captions/onsetEnvelopes.ts';

type Envelopes = ReadonlyMap<string, OnsetEnvelope>;

/** The envelopes of all the files; null while any is loading or missing. */
function useOnsetEnvelopes(paths: readonly string[]): Envelopes | null {
  // Sorted and without duplicates, so b, a, b and a, b give the same key and don't load again,
  // even from a new array.
  const key = JSON.stringify([...new Set(paths)].sort());
  const [loaded, setLoaded] = useState<{ key: string; envelopes: Envelopes } | null>(null);
  useEffect(() => {
    let isWanted = true;
    const wanted: string[] = JSON.parse(key);
    void Promise.all(wanted.map(loadOnsetEnvelope)).then((answers) => {
      // One null answer discards the whole set; nothing partial is stored.
      if (!isWanted || answers.includes(null)) return;
      setLoaded({ key, envelopes: new Map(wanted.map((path, index) => [path, answers[index]!])) });
    });
    return () => {
      isWanted = false;
    };
  }, [key]);
  // After the paths change, the old set stays in state until the new one arrives, and this
  // comparison hides it.
  return loaded?.key === key ? loaded.envelopes : null;
}

export const useOnsetEnvelope = (path: string | null): OnsetEnvelope | null =>
  useOnsetEnvelopes(path ? [path] : [])?.get(path ?? '') ?? null;

/** The envelope of a cut that is assembled from several files. */
export function useAssembledEnvelope(pieces: readonly EnvelopePiece[]): OnsetEnvelope | null {
  const envelopes = useOnsetEnvelopes(pieces.map(({ path }) => path));
  return useMemo(() => envelopes && assembledEnvelope(pieces, envelopes), [pieces, envelopes]);
}
