/** ffmpeg arguments that seek the next input. None for 0, where `-ss` would skip an AVI file's first seconds. */
export const seekArgs = (sourceSec: number): string[] => (sourceSec > 0 ? ['-ss', String(sourceSec)] : []);
