import { errorText } from '../../shared/general/errorText.ts';

const SIGN_OF_LIFE_MS = 15_000;

/**
 * An answer that may take minutes: blanks in front of the JSON tell whoever waits that the work goes on. Work that is
 * done, or has failed, before the first blank is due answers like any other.
 */
export async function answerWithSignsOfLife(
  work: Promise<object>,
  signMs = SIGN_OF_LIFE_MS,
): Promise<Response> {
  let timer: NodeJS.Timeout | undefined;
  const due = new Promise<null>((resolve) => {
    timer = setTimeout(resolve, signMs, null);
  });
  try {
    const early = await Promise.race([work, due]);
    if (early) return Response.json(early);
  } finally {
    clearTimeout(timer);
  }

  const encoder = new TextEncoder();
  let signs: NodeJS.Timeout | undefined;
  const body = new ReadableStream<Uint8Array>({
    async start(controller) {
      const blank = (): void => controller.enqueue(encoder.encode(' '));
      blank();
      signs = setInterval(blank, signMs);
      const answer = await work.catch((error: unknown) => ({
        code: 'failed',
        message: errorText(error),
      }));
      clearInterval(signs);
      controller.enqueue(encoder.encode(JSON.stringify(answer)));
      controller.close();
    },
    cancel: () => clearInterval(signs),
  });
  return new Response(body, { headers: { 'content-type': 'application/json' } });
}
