import type { MediaTools } from '../tools/mediaTools.ts';
import { asText, hasDisplayMatrix, readProbe } from './streamFacts.ts';

const TURNED_PROBE_TIMEOUT_MS = 10_000;

interface CodecFacts {
  video: string | null;
  audio: string | null;
  pixFmt: string | null;
}

export async function probeCodecs(
  tools: MediaTools,
  path: string,
  signal?: AbortSignal,
): Promise<CodecFacts> {
  const args = ['-v', 'error', '-show_entries', 'stream=codec_type,codec_name,pix_fmt', '-of', 'json', path];
  const { output } = await tools.run('ffprobe', args, { signal }).catch(() => ({ output: '' }));
  const file = readProbe(output);
  return {
    video: asText(file?.video?.codec_name),
    audio: asText(file?.audio?.codec_name),
    pixFmt: asText(file?.video?.pix_fmt),
  };
}

/** Whether the picture must be turned for display; a source that can't be asked counts as turned. */
export async function probeTurned(tools: MediaTools, path: string, signal?: AbortSignal): Promise<boolean> {
  const args = ['-v', 'error', '-select_streams', 'v:0', '-show_entries', 'stream_side_data=rotation'];
  return tools
    .run('ffprobe', [...args, '-of', 'json', path], { signal, limitMs: TURNED_PROBE_TIMEOUT_MS })
    .then(
      ({ output }) => hasDisplayMatrix(output),
      () => true,
    );
}
