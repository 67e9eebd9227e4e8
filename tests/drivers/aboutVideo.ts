import { execFileSync } from 'node:child_process';

/** Those that ffmpeg gives to every MP4. */
const CONTAINER_TAGS = ['major_brand', 'minor_version', 'compatible_brands', 'encoder'];

/** ffmpeg's last input and what takes from it: a place and a chapter, as phones and podcast programs write them. */
export const taggedAs = (input: number): { input: string[]; output: string[] } => ({
  input: [
    ...['-f', 'ffmetadata', '-i'],
    'data:text/plain,;FFMETADATA1\nlocation=+52.5200+013.4050/\n[CHAPTER]\nTIMEBASE=1/1\nSTART=0\nEND=400\ntitle=Home',
  ],
  output: ['-map_metadata', String(input), '-map_chapters', String(input)],
});

/** An export tells nothing of its recording, and begins at once. */
export const UNTAGGED = { startSec: 0, tags: [], chapters: 0 };

/** What a video says of itself, beside its pictures and its sound. */
export function aboutVideo(path: string) {
  const entries =
    'stream=codec_name,width,height,start_time,duration:format=start_time,duration:format_tags:chapter_tags';
  const answer = execFileSync('ffprobe', ['-v', 'error', '-of', 'json', '-show_entries', entries, path]);
  const { streams, format, chapters = [] } = JSON.parse(String(answer));
  return {
    streams,
    startSec: Number(format.start_time),
    durationSec: Number(format.duration),
    tags: Object.keys(format.tags).filter((name) => !CONTAINER_TAGS.includes(name)),
    chapters: chapters.length,
  };
}
