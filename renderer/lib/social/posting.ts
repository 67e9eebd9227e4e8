const PLATFORM_LABEL: Readonly<Record<string, string>> = {
  tiktok: 'TikTok',
  instagram: 'Instagram',
  facebook: 'Facebook',
  youtube: 'YouTube',
  snapchat: 'Snapchat',
};

export const platformLabel = (platform: string): string => PLATFORM_LABEL[platform] ?? platform;

/** Posts in any other status are not listed. */
export const UPCOMING_LABEL: Readonly<Record<string, string>> = {
  scheduled: 'Scheduled',
  publishing: 'Publishing',
};

const NO_VIDEO_TO_POST =
  "Auto-posting isn't connected to your exports yet — there is no uploaded video for the platform to fetch, so this would publish nothing.";

/** Why nothing can be posted, or null. */
export const scheduleBlockReason = ({ videoUrl }: { videoUrl?: string }): string | null =>
  videoUrl ? null : NO_VIDEO_TO_POST;

/** An hour from now, as a local date-and-time field writes it. */
export function defaultWhen(now = Date.now()): string {
  const when = new Date(now + 3_600_000);
  return new Date(when.getTime() - when.getTimezoneOffset() * 60_000).toISOString().slice(0, 16);
}
