import type { TestApp } from '../app.ts';

/** A coded failure that names one of the day's files that are no videos: the right answer to it. */
const EXPECTED = /\[LMX-(ENGINE|CLIPS|MC)-\d+\].*(broken\.mp4|nothing\.mp4|notes\.txt|music\.wav|logo\.png)/;

/** Reports errors of the page and its console as they come. Call the answer to have the host's log read too. */
export function watchErrors({ page, host }: TestApp, report: (error: string) => void): () => void {
  page.on('pageerror', (error) => report(`uncaught in the page: ${(error as Error).stack ?? error}`));
  page.on('error', () => report('the page crashed'));
  page.on('console', (message) => {
    if (message.type() === 'error') report(`console: ${message.text()} ${message.location().url ?? ''}`);
  });
  const seen = new Set<string>();
  return () => {
    for (const [line] of host.log().matchAll(/^.*(\[error\]|\(node:\d+\)).*(\n +at .*)*/gm)) {
      if (!seen.has(line) && !EXPECTED.test(line)) report(`log: ${line}`);
      seen.add(line);
    }
  };
}
