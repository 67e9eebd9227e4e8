/*
 * Finds the cameras whose own files the page can play, by probing every file at once and asking
 * whether it decodes. A probe that is late or fails counts as not playable, so one bad file never
 * rejects the whole call.
 */
import { lumvex } from '../../../../bridge/client.ts';
import { bounded } from '../../../../shared/general/bounded.ts';
import type { Rig } from '../../../../shared/records/multicam.ts';
import { canDecode, decidePlayback } from '../../media/playback.ts';
import { log } from '../log.ts';

const PROBE_FILE_TIMEOUT_MS = 8000;

async function playsDirectly(path: string, isHeard: boolean): Promise<boolean> {
  const facts = await bounded(lumvex().clipsProbeStream(path), PROBE_FILE_TIMEOUT_MS, 'late' as const);
  if (facts === 'late') {
    log.warn(`playability probe of ${path} took over ${PROBE_FILE_TIMEOUT_MS} ms: its camera gets a preview`);
    return false;
  }
  const verdict = decidePlayback(facts, !!facts && (await canDecode(facts)));
  // A file whose picture alone plays is enough, unless its camera supplies the sound.
  return verdict === 'native' || (verdict === 'native-video-only' && !isHeard);
}

/** The cameras that the page plays from their own files, so that the engine makes no preview for them. */
export async function proxylessCameras(rig: Rig, soundCamera = 0): Promise<number[]> {
  const verdicts = await Promise.all(
    rig.map((files, index) =>
      Promise.all(files.map((path) => playsDirectly(path, index === soundCamera).catch(() => false))),
    ),
  );
  // One unplayable file rules out its whole camera. The length check is needed because `every` is
  // true for an empty list.
  return verdicts.flatMap((files, index) => (files.length > 0 && files.every(Boolean) ? [index] : []));
}
