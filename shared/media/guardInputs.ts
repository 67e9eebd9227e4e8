/** Formats that hold their own pictures and sound. A playlist or a concat script would make ffmpeg read other files. */
const MEDIA_FORMATS = [
  ...['mov', 'matroska', 'avi', 'mpegts', 'mpeg', 'mpegvideo', 'flv', 'asf', 'mxf', 'dv', 'nut', 'ogg'],
  ...['h264', 'hevc', 'yuv4mpegpipe', 'gif', 'png_pipe'],
  ...['mp3', 'aac', 'wav', 'w64', 'flac', 'aiff', 'caf', 'ac3', 'eac3', 'g722'],
].join(',');

/**
 * Arguments for ffmpeg or ffprobe in which every input is a local file of a real media format, named by its absolute
 * path. An input whose format the caller names with `-f` is one of our own making, and keeps its address.
 */
export function guardInputs(args: readonly string[], absolute: (path: string) => string): string[] {
  const guarded: string[] = [];
  let isOurs = false;
  for (let at = 0; at < args.length; at++) {
    const arg = args[at]!;
    isOurs ||= arg === '-f';
    if (arg !== '-i') {
      guarded.push(arg);
      continue;
    }
    const input = args[++at] ?? '';
    // The "file:" keeps a name like "http:x.mp4" from being taken for an address.
    const file = `file:${absolute(input.replace(/^file:/, ''))}`;
    guarded.push('-protocol_whitelist', 'file,pipe');
    guarded.push(...(isOurs ? ['-i', input] : ['-format_whitelist', MEDIA_FORMATS, '-i', file]));
    isOurs = false;
  }
  return guarded;
}
