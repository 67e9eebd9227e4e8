import type { TestApp } from '../app.ts';

const EXPECTED = [
  // The right answer to one of the day's files that are no videos, or no music.
  /\[LMX-(ENGINE|CLIPS|MC)-\d+\].*(broken\.mp[34]|nothing\.mp4|notes\.txt|music\.wav|logo\.png)/,
  // And to those in which nobody speaks.
  /\[LMX-ENGINE-3003\] (Nothing is said in |No other moments stand out in |This recording has no sound)/,
  // A file dropped on Clips just as an episode arrives there wins, and the alert says so.
  /\[LMX-MC-6101\].*why: 'the episode could not be opened'/,
  // A request that a sign-out overtook.
  /LMX-AUTH-1003/,
];

/** Reports errors of the page and its console as they come. Call the answer to have the host's log read too. */
export function watchErrors({ page, host, dialogs }: TestApp, report: (error: string) => void): () => void {
  page.on('pageerror', (error) => report(`uncaught in the page: ${(error as Error).stack ?? error}`));
  page.on('error', () => report('the page crashed'));
  page.on('console', (message) => {
    if (message.type() === 'error') report(`console: ${message.text()} ${message.location().url ?? ''}`);
  });
  // The host shows one only when it can't go on, or when the page hangs.
  dialogs.onAppear((dialog) => dialog.kind === 'message' && report(`message box: ${dialog.options.message}`));
  const seen = new Set<string>();
  return () => {
    for (const [line] of host.log().matchAll(/^.*(\[error\]|\(node:\d+\)).*(\n +at .*)*/gm)) {
      if (!seen.has(line) && !EXPECTED.some((pattern) => pattern.test(line))) report(`log: ${line}`);
      seen.add(line);
    }
  };
}
