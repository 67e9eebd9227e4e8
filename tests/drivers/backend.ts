import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createBackend } from '../../backend/createBackend.ts';

export interface BackendAnswer {
  status: number;
  // biome-ignore lint/suspicious/noExplicitAny: tests read whatever came back
  body: any;
  cookies: string[];
}

/** Asks a backend as the app's host does: its own origin, and what signs the request in. */
export function backendClient(origin: string, signedIn: Record<string, string> = {}) {
  return async (path: string, body?: unknown, method = body === undefined ? 'GET' : 'POST') => {
    const answer = await fetch(`${origin}${path}`, {
      method,
      headers: { origin, 'content-type': 'application/json', ...signedIn },
      body: body === undefined ? undefined : JSON.stringify(body),
      redirect: 'manual',
    });
    const text = await answer.text();
    const isJson = text && answer.headers.get('content-type')?.startsWith('application/json');
    const cookies = answer.headers.getSetCookie().map((cookie) => cookie.split(';')[0]!);
    return { status: answer.status, body: isJson ? JSON.parse(text) : text, cookies } as BackendAnswer;
  };
}

/** A backend of its own on a free port. Give it the folder of an earlier one to go on with that one's data. */
export async function startBackend({
  dataFolder,
  ...settings
}: {
  dataFolder?: string;
  port?: number;
  demoKey?: string;
  /** Without one it hears nothing. */
  engineProgram?: string;
  offersScheduling?: boolean;
} = {}) {
  const folder = dataFolder ?? mkdtempSync(join(tmpdir(), 'tessary-backend-'));
  const backend = await createBackend({ dataFolder: folder, port: 0, ...settings });
  let accounts = 0;

  const signIn = async (email: string, password: string) => {
    const { status, cookies } = await backendClient(backend.origin)('/api/auth/sign-in/email', {
      email,
      password,
    });
    if (status !== 200) throw new Error(`Signing in as ${email} was answered with ${status}.`);
    const cookie = cookies.join('; ');
    return {
      ask: backendClient(backend.origin, { cookie }),
      /** What the host hands to job records. */
      credential: cookie.replace(/^[^=]+=/, ''),
    };
  };

  return {
    origin: backend.origin,
    dataFolder: folder,
    /** Asks without being signed in. */
    ask: backendClient(backend.origin),
    signIn,
    /** A verified account with its free tokens, not signed in anywhere. */
    createAccount: (email = `person${++accounts}@example.com`) => backend.createAccount({ email }),
    /** A verified account, signed in. */
    async person(email?: string) {
      const account = await this.createAccount(email);
      return { ...account, ...(await signIn(account.email, account.password)) };
    },
    /** The link in the newest message to an address. */
    linkSentTo(email: string): string {
      const outbox = join(folder, 'outbox');
      const texts = readdirSync(outbox)
        .sort()
        .map((name) => readFileSync(join(outbox, name), 'utf8'));
      const link = texts.findLast((text) => text.startsWith(`To: ${email}\n`))?.match(/^http\S+$/m)?.[0];
      if (!link) throw new Error(`No message with a link was sent to ${email}.`);
      return link;
    },
    close: backend.close,
    /** Ends it and removes its data. */
    async remove() {
      await backend.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

export type TestBackend = Awaited<ReturnType<typeof startBackend>>;
