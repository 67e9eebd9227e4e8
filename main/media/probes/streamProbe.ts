import { BoundedMap } from '../../../shared/general/boundedMap.ts';
import { createSingleFlight } from '../../../shared/general/singleFlight.ts';
import type { StreamFacts } from '../../../shared/records/media.ts';
import { createSlots } from '../../lanes/slots.ts';
import { isSafeLocalInput } from '../../paths/guards.ts';
import { fileVersion } from '../fileVersion.ts';
import type { MediaTools } from '../tools/mediaTools.ts';
import { parseStreamProbe, probeStreamArgs } from './streamFacts.ts';

const PROBE_STREAM_TIMEOUT_MS = 20_000;
const STREAM_MEMO_MAX = 64;
const PROBED_STREAMS_MAX = 256;
const STREAM_PROBES_AT_ONCE = 8;

export interface StreamProbe {
  /** Answers the picture's and sound's facts; null for what holds no video. Never fails. */
  probe(path: unknown): Promise<StreamFacts | null>;
  /** What the last probe of a path found; the file may have changed since. */
  known(path: string): StreamFacts | undefined;
  /** Whether the file is still the one that the last probe saw. */
  isUnchanged(path: string): Promise<boolean>;
}

export async function probeStream(tools: MediaTools, path: string): Promise<StreamFacts | null> {
  try {
    const { output } = await tools.run('ffprobe', probeStreamArgs(path), {
      limitMs: PROBE_STREAM_TIMEOUT_MS,
      lateSignal: 'SIGKILL',
    });
    return parseStreamProbe(path, output);
  } catch {
    return null;
  }
}

export function createStreamProbe(tools: MediaTools): StreamProbe {
  const streamMemo = new BoundedMap<string, StreamFacts>(STREAM_MEMO_MAX);
  const probedStreams = new BoundedMap<string, { version: string; facts: StreamFacts }>(PROBED_STREAMS_MAX);
  const streamProbeSlots = createSlots(STREAM_PROBES_AT_ONCE);
  const runs = createSingleFlight<StreamFacts | null>();

  return {
    known: (path) => streamMemo.get(path),
    async isUnchanged(path) {
      const version = await fileVersion(path);
      return version !== null && probedStreams.get(path)?.version === version;
    },
    async probe(path) {
      if (!isSafeLocalInput(path)) return null;
      const version = await fileVersion(path);
      const stored = probedStreams.get(path);
      if (stored && stored.version === version) return stored.facts;
      return runs.run(`${version}:${path}`, async () => {
        const facts = await streamProbeSlots.run(() => probeStream(tools, path));
        if (!facts) return null;
        streamMemo.set(path, facts);
        if (version !== null) probedStreams.set(path, { version, facts });
        return facts;
      });
    },
  };
}
