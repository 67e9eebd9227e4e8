/** What ffprobe tells of the times of a stream or of a whole file. */
interface ProbedTimes {
  start_time?: unknown;
  duration?: unknown;
  tags?: { DURATION?: unknown };
}

/** The entries that `fileClock` reads, for ffprobe's `-show_entries`. */
export const CLOCK_ENTRIES =
  'stream=codec_type,start_time,duration:stream_tags=DURATION:format=start_time,duration';

interface FileClock {
  /** Where the file's own clock stands at its first packet. */
  startSec: number;
  /** From there to its end; 0 when the file doesn't tell. */
  durationSec: number;
  /** From there to the end of its last frame: sound often goes on for a little longer. */
  pictureSec: number;
}

export const probedNumber = (text: unknown, otherwise: number): number => {
  const value = typeof text === 'string' ? Number.parseFloat(text) : Number.NaN;
  return Number.isFinite(value) ? value : otherwise;
};

/** Matroska keeps the end of each stream as a text like "00:01:02.5". */
function taggedEnd(text: unknown): number | null {
  const [hours, minutes, sec] = String(text).split(':').map(Number);
  const end = (hours ?? 0) * 3600 + (minutes ?? 0) * 60 + (sec ?? Number.NaN);
  return end > 0 ? end : null;
}

/** By the file's own clock. */
function endOf(stream: ProbedTimes): number | null {
  if (stream.duration === undefined) return taggedEnd(stream.tags?.DURATION);
  return probedNumber(stream.start_time, 0) + probedNumber(stream.duration, 0);
}

/** A file's seconds count from its first packet: for its words, waveform, filmstrip and export alike. */
export function fileClock(format: ProbedTimes, video?: ProbedTimes, audio?: ProbedTimes): FileClock {
  const startSec = probedNumber(format.start_time, 0);
  const longest = Math.max(probedNumber(video?.duration, 0), probedNumber(audio?.duration, 0));
  const told = probedNumber(format.duration, longest);
  const pictureEnd = video && endOf(video);
  if (!pictureEnd) return { startSec, durationSec: told, pictureSec: told };
  // Of a file whose clock begins late, some containers tell the length and others the end.
  const end = Math.max(pictureEnd, audio ? (endOf(audio) ?? startSec + told) : 0);
  return { startSec, durationSec: Math.min(told, end - startSec), pictureSec: pictureEnd - startSec };
}
