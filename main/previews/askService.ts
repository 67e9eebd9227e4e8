/** What came back, read to its end. */
interface ServiceAnswer {
  status: number;
  ok: boolean;
  body: string;
}

/**
 * Reads an answer to its end, and gives up when nothing arrives for so long. Altogether it may take longer: while a
 * long recording is being heard, the service sends blanks as signs of life.
 */
export async function askService(
  ask: (signal: AbortSignal) => Promise<Response>,
  { signal, silenceMs }: { signal: AbortSignal; silenceMs: number },
): Promise<ServiceAnswer> {
  const silence = new AbortController();
  const timer = setTimeout(
    () => silence.abort(new Error(`the service was silent for ${silenceMs} ms`)),
    silenceMs,
  );
  try {
    const response = await ask(AbortSignal.any([signal, silence.signal]));
    const decoder = new TextDecoder();
    let body = '';
    for await (const chunk of response.body ?? []) {
      timer.refresh();
      body += decoder.decode(chunk, { stream: true });
    }
    return { status: response.status, ok: response.ok, body: body + decoder.decode() };
  } finally {
    clearTimeout(timer);
  }
}
