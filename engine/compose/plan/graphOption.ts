import type { Ffmpeg } from '../../ffmpeg/ffmpeg.ts';

/** ffmpeg's option for a filter graph in a file: 7 brought a new one, and 9 knows no other. Arguments have a limit. */
export async function findGraphOption(ffmpeg: Ffmpeg): Promise<string> {
  let help = '';
  await ffmpeg.run(['-h', 'long'], {
    onData(chunk) {
      help += chunk;
    },
  });
  return help.includes('-filter_complex_script') ? '-filter_complex_script' : '-/filter_complex';
}
