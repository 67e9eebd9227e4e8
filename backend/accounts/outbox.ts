/*
 * Stores each outgoing message as a text file of its own in one folder, and leaves it to the
 * caller what to log about it.
 */
import { randomBytes } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

interface Message {
  to: string;
  subject: string;
  text: string;
}

/** There is no mail server: each message becomes a private file. Answers its path. */
export type Outbox = (message: Message) => string;

export function createOutbox(folder: string): Outbox {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  return ({ to, subject, text }) => {
    const sentAt = new Date();
    // Windows allows no colons in file names, and the random ending separates messages of the same
    // millisecond.
    const name = `${sentAt.toISOString().replaceAll(':', '-')}-${randomBytes(3).toString('hex')}.txt`;
    const path = join(folder, name);
    const head = `To: ${to}\nDate: ${sentAt.toUTCString()}\nSubject: ${subject}`;
    writeFileSync(path, `${head}\n\n${text}\n`, { mode: 0o600 });
    return path;
  };
}
