const MAX_STEM_LEN = 80;

/** A title as a part of a file name that every system takes. */
const safeFileStem = (title: string): string =>
  title
    .replace(/["<>:?*]/g, '')
    .replace(/[/\\|]+/g, '-')
    .replace(/[\s\p{Cc}]+/gu, ' ')
    .trim()
    .slice(0, MAX_STEM_LEN)
    .replace(/[\ud800-\udbff]$/, '')
    .replace(/[\s-]+$/, '');

export const clipOutputName = (recordingStem: string, number: number, title: string): string =>
  `${[recordingStem, String(number).padStart(2, '0'), safeFileStem(title)].filter(Boolean).join('-')}.mp4`;
