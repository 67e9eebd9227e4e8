import type { MediaTools } from '../tools/mediaTools.ts';

/** Whether this machine's video hardware can be used; a use that fails takes it out for the rest of the run. */
export interface Hardware {
  hwAvailable(): Promise<boolean>;
  hwDecodeAvailable(): Promise<boolean>;
  encodingFailed(): void;
  decodingFailed(): void;
}

export function createHardware(
  tools: MediaTools,
  platform: NodeJS.Platform = process.platform,
  env: NodeJS.ProcessEnv = process.env,
): Hardware {
  let hwOk: boolean | null = null;
  let hwDecodeOk: boolean | null = null;

  const lists = async (list: string, isListed: (output: string) => boolean): Promise<boolean> => {
    if (platform !== 'darwin') return false;
    return tools.run('ffmpeg', ['-hide_banner', list]).then(
      ({ output }) => isListed(output),
      () => false,
    );
  };

  return {
    async hwAvailable() {
      if (env.LUMVEX_FORCE_LIBX264) return false;
      const listed = hwOk ?? (await lists('-encoders', (output) => output.includes('h264_videotoolbox')));
      // A use may have failed while the list was read.
      hwOk ??= listed;
      return hwOk;
    },
    async hwDecodeAvailable() {
      if (env.LUMVEX_FORCE_LIBX264) return false;
      const listed =
        hwDecodeOk ?? (await lists('-hwaccels', (output) => /^\s*videotoolbox\s*$/m.test(output)));
      hwDecodeOk ??= listed;
      return hwDecodeOk;
    },
    encodingFailed() {
      hwOk = false;
    },
    decodingFailed() {
      hwDecodeOk = false;
    },
  };
}
