interface ErrorEntry {
  readonly message: string;
  /** The next step; it stands beside the message, never in an `AppError`. */
  readonly hint?: string;
}

const entry = (message: string, hint?: string): ErrorEntry => (hint ? { message, hint } : { message });

/** Every failure that a user may read, in the same words on both sides of the bridge. */
export const ERROR_CODES = {
  'LMX-AUTH-1001': entry('Sign-in failed. Check your email and password.'),
  'LMX-AUTH-1002': entry("Google sign-in didn't complete."),
  'LMX-AUTH-1003': entry('Your session expired. Please sign in again.'),
  'LMX-AUTH-1004': entry('Verify your email to turn on caption previews and exports.'),
  'LMX-API-2001': entry('The server rejected a request.'),
  'LMX-API-2002': entry("Couldn't reach the server. Check your connection."),
  'LMX-API-2003': entry('Demo access unavailable.'),
  'LMX-ENGINE-3001': entry('The video engine failed to start.'),
  'LMX-ENGINE-3002': entry('The video engine stopped unexpectedly.'),
  'LMX-ENGINE-3003': entry('The video engine reported an error.'),
  'LMX-CLIPS-6001': entry(
    "That video can't be analyzed.",
    'Check the file has an audio track and is under 4 hours.',
  ),
  'LMX-CLIPS-6002': entry('Highlight analysis failed.'),
  'LMX-CLIPS-6003': entry("Couldn't score highlights for this video."),
  'LMX-CLIPS-6004': entry(
    "Couldn't prepare a preview for this format.",
    'Review still works; export uses the original file.',
  ),
  'LMX-CLIPS-6005': entry(
    'Not enough disk space to prepare a preview.',
    'Free some space on the drive holding the cache and open the video again.',
  ),
  'LMX-STREET-7001': entry('Nothing is left in the cut to export.'),
  'LMX-STREET-7002': entry(
    'This Street video is longer than the export limit.',
    'Trim the cut to 10 minutes or less.',
  ),
  'LMX-STREET-7003': entry(
    "One of the interviews can't be read.",
    'Check the file is still where it was and plays, then export again.',
  ),
  'LMX-STREET-7004': entry("Couldn't build the Street video."),
  'LMX-MC-6101': entry("Couldn't open the episode in Clips."),
  'LMX-MC-6102': entry("The analysis finished, but its result couldn't be read back."),
  'LMX-MC-6103': entry(
    'Multi-cam stopped making progress and was stopped.',
    'What it finished is saved. Run it again to carry on.',
  ),
  'LMX-MC-6104': entry(
    'The cameras have to be analysed again.',
    'The footage changed, or no transcript of it is saved. Analyse cameras shows the price first.',
  ),
  'LMX-MC-6105': entry(
    'This shoot is longer than it was priced for.',
    'Press Analyse cameras again for the updated price.',
  ),
  'LMX-FONT-4001': entry("Couldn't load that font."),
  'LMX-SYS-5001': entry('Something went wrong.'),
  'LMX-SYS-5002': entry('Something went wrong.'),
  'LMX-SYS-5003': entry('Something went wrong.'),
} as const satisfies Record<string, ErrorEntry>;

export type ErrorCode = keyof typeof ERROR_CODES;

/** The catalogue's sentence with its code, as failures carry it: "<message> (<code>)". */
export const codedMessage = (code: ErrorCode): string => `${ERROR_CODES[code].message} (${code})`;
