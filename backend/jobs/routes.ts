/*
 * Prices, starts and ends jobs over HTTP. Request bodies are first narrowed to a known shape, and
 * anything else is refused with 400; the reservations then decide about tokens and states.
 * Estimating and starting need a signed-in person, while ending looks at the credential itself,
 * because a job may outlive the session that started it.
 */
import { Hono } from 'hono';
import { isRec } from '../../shared/general/typeGuards.ts';
import { jsonOf, refuse, type Service, type SignedIn, signedIn } from '../service.ts';
import { parseJob, priceOf } from './priceOf.ts';
import type { JobEnding } from './reservations.ts';

/**
 * Falls back to `error` for a missing or odd body, and cuts the text because it is stored with the
 * job.
 */
const stageOf = (body: unknown): string =>
  isRec(body) && typeof body.stage === 'string' ? body.stage.slice(0, 100) : 'error';

/**
 * Lower case only; an id in capitals counts as none, and the job gets a random one.
 */
const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/;

/** The id that whoever starts a job has chosen for it, to be able to end it when the answer gets lost. */
const ownIdOf = (body: unknown): string | undefined =>
  isRec(body) && typeof body.jobId === 'string' && UUID.test(body.jobId) ? body.jobId : undefined;

/** The ending that an engine's report names (shared/job/settle.ts), or null. */
function parseOutcome(body: unknown): JobEnding | null {
  if (!isRec(body)) return null;
  if (body.outcome === 'done') return { state: 'settled' };
  return body.outcome === 'failed' ? { state: 'refunded', stage: stageOf(body) } : null;
}

/** Below /api/jobs. */
export function jobRoutes(service: Service) {
  const { reservations, identify } = service;
  const app = new Hono<SignedIn>();

  app.post('/estimate', signedIn(service), async (c) => {
    const job = parseJob(await jsonOf(c));
    if (!job) return refuse(c, 400, 'bad_job', "This isn't a job that can be priced.");
    return c.json({ totalTokens: priceOf(job) });
  });

  app.post('/start', signedIn(service), async (c) => {
    const body = await jsonOf(c);
    const job = parseJob(body);
    if (!job) return refuse(c, 400, 'bad_job', "This isn't a job that can be started.");
    const { person, credential } = c.var;
    if (!person.verified) return refuse(c, 403, 'email_unverified', 'Verify your email first.');
    // Comes before the start, so that anything it books already counts in the balance checked
    // there.
    service.standing(person);
    const jobId = reservations.start(person.id, credential, job, Date.now(), ownIdOf(body));
    return jobId
      ? c.json({ jobId })
      : refuse(c, 402, 'out_of_tokens', 'Not enough tokens left for this job.');
  });

  app.post('/:id/:ending{fail|settle}', async (c) => {
    const { id, ending } = c.req.param();
    // Called directly instead of through `signedIn`, so a request without a person still gets as
    // far as the check of its credential.
    const { person, credential } = await identify(c.req.raw.headers);
    // Somebody else's job and no job look the same.
    if (!reservations.mayEnd(id, person?.id ?? null, credential))
      return person
        ? refuse(c, 404, 'no_job', 'There is no such job.')
        : refuse(c, 401, 'signed_out', 'Sign in first.');
    const body = await jsonOf(c);
    // `fail` refunds whatever the body says, whereas `settle` needs an outcome it knows.
    const outcome: JobEnding | null =
      ending === 'fail' ? { state: 'refunded', stage: stageOf(body) } : parseOutcome(body);
    if (!outcome) return refuse(c, 400, 'bad_outcome', 'A job ends as "done" or "failed".');
    // A repeated ending isn't an error: it gets the answer of the first.
    return c.json(reservations.end(id, outcome, Date.now()));
  });

  return app;
}
