import { statSync } from 'node:fs';
import { join } from 'node:path';
import { openStore } from '../../../backend/data/openStore.ts';
import { createLedger } from '../../../backend/jobs/ledger.ts';
import type { HostMessage } from '../../../bridge/messages.ts';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import type { ExportWindow } from '../window/exportWindow.ts';

export interface Job {
  id: string;
  mode: string;
  tokens: number;
  state: 'active' | 'settled' | 'refunded';
  stage: string | null;
}

interface ListeningPage {
  desktopSend(text: string): void;
  desktopReceive(text: string): void;
  noteRun(runId: string, jobId: string): void;
  noteDone(event: EngineEvent): void;
}

/** Runs in the page: listens in on the bridge for which job each run belongs to, and for the runs that finish. */
function listenIn(): void {
  const page = window as unknown as ListeningPage;
  const { desktopSend, desktopReceive } = page;
  const jobOfRequest = new Map<string, string>();
  page.desktopSend = (text) => {
    const [, id, jobId] = /^{"type":"request","id":"(.*?)".*"jobId":"(.+?)"/.exec(text) ?? [];
    if (id && jobId) jobOfRequest.set(id, jobId);
    desktopSend(text);
  };
  page.desktopReceive = (text) => {
    const message: HostMessage = JSON.parse(text);
    if (message.type === 'answer' && jobOfRequest.has(message.id))
      page.noteRun(String(message.value), jobOfRequest.get(message.id)!);
    desktopReceive(text);
  };
  window.lumvex.onProgress((event) => {
    // An export's first pass says "done" too.
    if (event.type === 'done' && event.timing?.pass !== 'analyze') page.noteDone(event);
  });
}

/** Gives the account tokens for a whole day, and holds the backend's books against what the page was given. */
export async function watchLedger(desk: ExportWindow) {
  const { page } = desk.app();
  const file = join(desk.backend.dataFolder, 'tokens.sqlite');
  const account: string = (await desk.person.ask('/api/me')).body.user.id;
  const granted = (await desk.balance()) + 10_000;
  const store = openStore(file);
  const ledger = createLedger(store);
  ledger.book({ account, tokens: 10_000, reason: 'pack', reference: 'a long day', at: Date.now() });

  const jobOfRun = new Map<string, string>();
  const deliveredRuns = new Set<string>();
  await page.exposeFunction('noteRun', (runId: string, jobId: string) => void jobOfRun.set(runId, jobId));
  await page.exposeFunction('noteDone', ({ runId, outputs }: EngineEvent & { type: 'done' }) => {
    if (outputs.every((path) => statSync(path, { throwIfNoEntry: false })?.size)) deliveredRuns.add(runId);
  });
  await page.evaluate(listenIn);

  const jobs = () => store.prepare<[], Job>('SELECT * FROM job ORDER BY rowid').all();
  return {
    jobs,
    /** What doesn't add up, once no run is at work. */
    discrepancies(): string[] {
      const delivered = new Set([...deliveredRuns].map((runId) => jobOfRun.get(runId)));
      const spent = jobs().reduce((sum, { state, tokens }) => sum + (state === 'refunded' ? 0 : tokens), 0);
      const balance = ledger.balance(account);
      return [
        ...(balance === granted - spent ? [] : [`the balance is ${balance}, not ${granted} - ${spent}`]),
        ...jobs().flatMap(({ id, mode, state }) => {
          if (state === (delivered.has(id) ? 'settled' : 'refunded')) return [];
          return `${mode} job ${id} is ${state} and was ${delivered.has(id) ? '' : 'not '}delivered`;
        }),
      ];
    },
    close: () => void store.close(),
  };
}
