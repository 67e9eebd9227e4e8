/*
 * Feeds raw messages of ffmpeg and Node to `tellError` and checks the sentence a user would read.
 */
import { expect, test } from 'vitest';
import { tellError } from './tellError.ts';

// Paths are found after `file:` or in quotes at the end. A full disk is tested first, and its
// folder is named only for a `.part` file after `file:`, so the quoted '/tmp/a.raw' gets the
// general sentence. Text without a path comes back unchanged.
test.each([
  ['av_interleaved_write_frame(): No space left on device', /^Not enough disk space/],
  ["ENOSPC: no space left on device, write '/tmp/a.raw'", /^Not enough disk space/],
  [
    'Error closing file file:/my films/a.part.mp4: No space left on device',
    /^Not enough disk space in "\/my films"/,
  ],
  ['ffmpeg failed: file:/usb/a.part.mp4: File too large', /^The drive of "\/usb" takes no file as large/],
  ['file:/films/a talk.mp4: No such file or directory', /^"a talk.mp4" is no longer where it was/],
  ["ENOENT: no such file or directory, open '/films/talk.mp4'", /^"talk.mp4" is no longer where it was/],
  ['file:/out/x.part.mp4: Permission denied', /^"x.part.mp4" can't be used/],
  ["EACCES: permission denied, mkdir '/out/new'", /^"new" can't be used/],
  ['Nothing is left to export.', /^Nothing is left to export.$/],
  ['file:/films/talk.mp4: Invalid data found when processing input', /^"talk.mp4" can't be read/],
])('%s', (message, sentence) => {
  expect(tellError(new Error(message))).toMatch(sentence);
});
