/*
 * Answers preview and automatic editing requests for people who are signed in and verified, as
 * long as the engine is there. A preview passes from the form check through the language check to
 * the budget, which reserves its seconds before any sound is heard. The reservation is then spent
 * on success or given back on failure, while the answer may already be sending blanks. Both routes
 * pass on the request's abort signal, so work stops when the caller leaves.
 */
import { Hono } from 'hono';
import { isClipsWord } from '../../shared/clips/isClipsWord.ts';
import { isRec } from '../../shared/general/typeGuards.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { jsonOf, refuse, type Service, type SignedIn, signedIn } from '../service.ts';
import { shortBodies } from '../shortBodies.ts';
import { createPreviewBudget } from './previewBudget.ts';
import { parsePreviewForm } from './previewForm.ts';
import { answerWithSignsOfLife } from './signsOfLife.ts';

/** The sound of the longest preview takes a third of it. */
const MAX_BODY_BYTES = 16 * 1024 * 1024;
const LANGUAGE = 'English';

/** A transcript as automatic editing sends it, or null. */
function parseWords(list: unknown): TranscriptWord[] | null {
  // An empty list passes as a transcript without words; one bad entry rejects the whole list.
  if (!Array.isArray(list)) return null;
  const words = list.map((word: unknown) =>
    isRec(word) ? { text: word.w, start: word.s, end: word.e } : null,
  );
  return words.every(isClipsWord) ? words : null;
}

/** The routes below /api/ai: transcription and transcript analysis. */
export function aiRoutes(service: Service) {
  const { speech, standing, store } = service;
  const budget = createPreviewBudget(store);
  const app = new Hono<SignedIn>();
  // The sign-in check comes first because it sets the person that the next handler reads.
  app.use(signedIn(service), async (c, next) => {
    if (!c.var.person.verified) return refuse(c, 403, 'email_unverified', 'Verify your email first.');
    if (!speech.isThere()) return refuse(c, 501, 'not_available', 'This service has no speech recognition.');
    return next();
  });
  app.use(shortBodies(MAX_BODY_BYTES));

  app.post('/preview', async (c) => {
    // A body that can't be parsed as a form becomes null and gets the same 400 as a form with bad
    // fields.
    const form = await c.req.formData().catch(() => null);
    const preview = form && parsePreviewForm(form);
    if (!preview) return refuse(c, 400, 'bad_preview', "This isn't sound that can be heard.");
    const { sound, durationSec, language, ...asked } = preview;
    if (language !== LANGUAGE) return refuse(c, 422, 'unknown_language', 'Only English is understood.');

    const { person } = c.var;
    const plan = standing(person).plan ? 'plan' : 'free';
    const share = budget.take(person.id, durationSec, plan, Date.now());
    // Only a refusal has a scope; a share has `spend` and `giveBack` instead.
    if ('scope' in share)
      return c.json({ code: 'preview_budget', message: 'The previews are used up for now.', ...share }, 429);

    const hear = async () => {
      try {
        const bytes = new Uint8Array(await sound.arrayBuffer());
        // Told in whole seconds; more than that was not paid for.
        const job = { maxSec: durationSec + 1, ...asked };
        const { heard, transcribeMs } = await speech.hear(bytes, job, c.req.raw.signal);
        share.spend();
        const words = heard.words.map(({ text, ...word }) => ({ word: text, ...word }));
        return { words, title: heard.title, timing: { transcribeMs } };
      } finally {
        // Runs after success too, where it does nothing because `spend` has closed the share.
        share.giveBack();
      }
    };
    // Not awaited first: the blanks must start while the work runs. A failure after the first
    // blank arrives as a body with the code "failed" under status 200.
    return answerWithSignsOfLife(hear());
  });

  app.post('/autoedit', async (c) => {
    const body = await jsonOf(c);
    const words = isRec(body) ? parseWords(body.words) : null;
    if (!words) return refuse(c, 400, 'bad_words', "This isn't a transcript.");
    return c.json(await speech.findCues({ words }, c.req.raw.signal));
  });
  return app;
}
