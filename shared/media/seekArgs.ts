/** Has ffmpeg read its next input from this second on. Told to seek to 0, it skips an AVI file's first seconds. */
export const seekArgs = (sourceSec: number): string[] => (sourceSec > 0 ? ['-ss', String(sourceSec)] : []);
