/** The most speakers an interview's transcription is told to expect. */
export const SPEAKER_HINT_MAX = 10;
/** The longest Street export, in seconds of the assembled cut. */
export const STREET_MAX_EXPORT_SEC = 600;
/** The version of the Street record that is written. */
export const STREET_PROJECT_VERSION = 2;
