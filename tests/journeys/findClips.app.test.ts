import { expect, test } from 'vitest';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import type { ClipsAnalysis } from '../../shared/records/renderJob.ts';
import { launchApp } from '../drivers/app.ts';
import { startBackend } from '../drivers/backend.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const TALK = [
  'What was the biggest mistake you ever made?',
  'I hired forty people in three months.',
  'By the end of the year, we had lost two million dollars.',
  'Nobody knew what to do on Monday morning.',
];

test('the page finds clips in a recording: words and moments arrive while it works, and it is paid once', async () => {
  const backend = await startBackend();
  try {
    const person = await backend.person();
    const { jobId } = (await person.ask('/api/jobs/start', { mode: 'clips', durationSec: 13 })).body;
    const api = { baseUrl: backend.origin, sessionToken: person.credential, jobId };
    const { path } = await spokenFootage({ width: 320, height: 180, frameRate: 10, sentences: TALK });
    await using app = await launchApp();
    const { events, analysis } = await app.page.evaluate(
      async (job) => {
        const events: EngineEvent[] = [];
        const ended = new Promise<string>((resolve) => {
          window.lumvex.onProgress((event) => {
            events.push(event);
            if (event.type === 'done') resolve(event.outputs[0]!);
            if (event.type === 'error') resolve('');
          });
        });
        await window.lumvex.clipsAnalyze(job);
        const output = await ended;
        return { events, analysis: output && ((await window.lumvex.clipsReadAnalysis(output)) as unknown) };
      },
      { mode: 'clips' as const, input: path, api },
    );
    const kinds = new Set(events.map(({ type }) => type));
    expect([...kinds]).toEqual(['stage', 'words', 'partial', 'done']);
    expect((analysis as ClipsAnalysis).highlights).toMatchObject([{ title: TALK[0] }]);
    expect((await person.ask(`/api/jobs/${jobId}/fail`, {})).body.refunded).toBe(0);
  } finally {
    await backend.remove();
  }
});
