import { createHash } from 'node:crypto';
import { mkdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

export interface Launch {
  argv: string[];
  workingFolder: string;
}

export interface Instance {
  isFirst: boolean;
  /** From now on later launches wait, and start by themselves once this instance has released its place. */
  startLeaving(): void;
  release(): void;
}

const ANSWER = 'taken';
/** Longer socket paths are cut off by the system. */
const LONGEST_SOCKET_PATH = 100;

/** Where the instances of one user-data folder meet. */
function meetingPoint(userData: string): string {
  const hash = createHash('sha256').update(userData).digest('hex').slice(0, 16);
  if (process.platform === 'win32') return `\\\\.\\pipe\\desktop-${hash}`;
  const path = join(userData, 'instance.sock');
  if (path.length <= LONGEST_SOCKET_PATH) return path;
  // A private folder: in the shared one another user could create the socket and receive our arguments.
  const folder = join(tmpdir(), `desktop-${process.getuid?.()}-${hash}`);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  if (statSync(folder).uid !== process.getuid?.()) throw new Error(`${folder} belongs to another user.`);
  return join(folder, 'instance.sock');
}

const listen = (server: Server, path: string) =>
  new Promise<boolean>((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? resolve(false) : reject(error),
    );
    server.listen(path, () => resolve(true));
  });

const RETRY_MS = 50;

/** Hands a launch to the running instance, which may be dead or about to leave. */
const handOver = (path: string, launch: Launch) =>
  new Promise<'taken' | 'leaving' | 'dead'>((resolve) => {
    let answer = '';
    const socket = connect(path, () => socket.end(JSON.stringify(launch)));
    socket.on('data', (data) => {
      answer += data;
    });
    socket.on('error', ({ code }: NodeJS.ErrnoException) =>
      resolve(code === 'ECONNREFUSED' ? 'dead' : 'leaving'),
    );
    socket.on('close', () => resolve(answer === ANSWER ? 'taken' : 'leaving'));
  });

const fileId = (path: string): number | null => {
  try {
    return statSync(path).ino;
  } catch {
    return null;
  }
};

/** Moves away the socket of an instance that was killed, unless another start has done so already. */
function clearAway(path: string, deadId: number | null): void {
  if (process.platform === 'win32' || deadId === null) return;
  const aside = `${path}.${process.pid}`;
  try {
    renameSync(path, aside);
    if (fileId(aside) === deadId) rmSync(aside);
    else renameSync(aside, path);
  } catch {
    // Another start was quicker.
  }
}

/** The first instance learns of later launches; a later one hands its launch over and is told that it isn't first. */
export async function claimInstance(
  userData: string,
  launch: Launch,
  onLaunch: (launch: Launch) => void,
): Promise<Instance> {
  const path = meetingPoint(userData);
  let leaving = false;
  for (;;) {
    const server = createServer({ allowHalfOpen: true }, (socket) => {
      if (leaving) return void socket.destroy();
      let text = '';
      socket.setEncoding('utf8').on('data', (part: string) => {
        text += part;
      });
      socket.on('error', () => {});
      socket.on('end', () => {
        socket.end(ANSWER);
        const given = parseLaunch(text);
        if (given) onLaunch(given);
      });
    });
    if (await listen(server, path)) {
      const startLeaving = () => {
        leaving = true;
      };
      return { isFirst: true, startLeaving, release: () => server.close() };
    }
    const id = fileId(path);
    const outcome = await handOver(path, launch);
    if (outcome === 'taken') return { isFirst: false, startLeaving: () => {}, release: () => {} };
    if (outcome === 'dead') clearAway(path, id);
    else await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
  }
}

function parseLaunch(text: string): Launch | null {
  try {
    const { argv, workingFolder } = JSON.parse(text);
    const isSound = Array.isArray(argv) && argv.every((arg) => typeof arg === 'string');
    return isSound && typeof workingFolder === 'string' ? { argv, workingFolder } : null;
  } catch {
    return null;
  }
}
