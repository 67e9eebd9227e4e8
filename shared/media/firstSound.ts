/**
 * ffmpeg's options for the first sound track, which is the one that players play. Left to itself, ffmpeg takes the default
 * one or the one with the most channels: one would see the words of another microphone than one hears.
 */
export const FIRST_SOUND = ['-map', '0:a:0?'] as const;
