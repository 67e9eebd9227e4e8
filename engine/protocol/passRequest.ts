/** Which pass to run, over which job, in which folder. */
export interface PassRequest {
  jobPath: string;
  pass: string;
  workFolder: string;
  /** The session credential, when the host hands it over outside the job file. Never logged. */
  sessionToken: string;
}

/** A cold start's arguments; "warm" when the request will come as a line on standard input; null when unreadable. */
export function readArguments(args: readonly string[], sessionToken: string): PassRequest | 'warm' | null {
  if (args.includes('--warm')) return 'warm';
  const after = (name: string): string => args[args.indexOf(name) + 1] ?? '';
  if (!['--job', '--pass', '--workdir'].every((name) => args.includes(name) && after(name))) return null;
  return { jobPath: after('--job'), pass: after('--pass'), workFolder: after('--workdir'), sessionToken };
}

/** The one request line of a warm start, or null when it is not one. */
export function parseWarmRequest(line: string): PassRequest | null {
  try {
    const { job, pass, workdir, sessionToken } = JSON.parse(line) as Record<string, unknown>;
    if (typeof job !== 'string' || typeof pass !== 'string' || typeof workdir !== 'string') return null;
    return {
      jobPath: job,
      pass,
      workFolder: workdir,
      sessionToken: typeof sessionToken === 'string' ? sessionToken : '',
    };
  } catch {
    return null;
  }
}
