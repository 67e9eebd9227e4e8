import { spawn, spawnSync } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { readSetting, writeSettings } from './envFile.mjs';
import { ROOT } from './setup.mjs';

const PROGRAM = join(ROOT, 'build/backend/server.mjs');
const USUAL_PORT = 3000;
const RESTART_MS = 3000;
const MOST_RESTARTS = 5;
const ACCOUNT = 'me@tessary.local';

/** The port that was asked for, or any free one when another program has it. */
const freePort = (wanted) =>
  new Promise((answer, reject) => {
    const probe = createServer();
    probe.once('error', () => (wanted === 0 ? reject(new Error('No port is free.')) : answer(freePort(0))));
    probe.listen(wanted, '127.0.0.1', () => {
      const { port } = probe.address();
      probe.close(() => answer(port));
    });
  });

/** With an account in ".env" the first window opens signed in. */
function makeAccount(env) {
  const { status, stdout, stderr } = spawnSync(process.execPath, [PROGRAM, '--create-account', ACCOUNT], {
    cwd: ROOT,
    env,
    encoding: 'utf8',
  });
  if (status !== 0) return console.error(`The local account could not be made. ${stderr.trim()}`);
  const { email, password } = JSON.parse(stdout);
  writeSettings('A local account, made by the first start: the first window opens signed in with it.', {
    LUMVEX_ADMIN_EMAIL: email,
    LUMVEX_ADMIN_PASSWORD: password,
    TESSARY_SIGN_IN_ONCE: randomUUID(),
  });
}

/** Starts the backend again when it ends by itself: without it nothing can be exported until the app is restarted. */
function keepRunning(env) {
  let [child, timer, restarts] = [undefined, undefined, 0];
  const onExit = () => {
    if (restarts++ === MOST_RESTARTS) return console.error('The local backend keeps stopping; see its log.');
    console.error('The local backend has stopped. It starts again in a few seconds.');
    timer = setTimeout(start, RESTART_MS);
  };
  function start() {
    child = spawn(process.execPath, [PROGRAM], {
      cwd: ROOT,
      env: { ...env, TESSARY_BACKEND_FOLLOWS_INPUT: '1' },
      // Its output holds the links that a mail server would have sent.
      stdio: ['pipe', 'inherit', 'inherit'],
      detached: process.platform !== 'win32',
    }).on('exit', onExit);
  }
  start();
  const stop = () => {
    clearTimeout(timer);
    child.off('exit', onExit).kill();
  };
  return { pid: child.pid, stop };
}

/** Starts the backend of this machine; answers how to stop it, and what the host must know of it. */
export async function startLocalBackend() {
  const port = await freePort(Number(readSetting('TESSARY_BACKEND_PORT') || USUAL_PORT));
  const dataFolder = readSetting('TESSARY_BACKEND_DATA') || join(ROOT, '.tessary/backend');
  const env = {
    ...process.env,
    TESSARY_BACKEND_PORT: String(port),
    TESSARY_BACKEND_DATA: dataFolder,
    DEMO_ACCESS_KEY: readSetting('DEMO_ACCESS_KEY'),
  };

  const account = readSetting('LUMVEX_ADMIN_EMAIL');
  const isGone = account === ACCOUNT && !existsSync(dataFolder);
  if (account === undefined || isGone) makeAccount(env);

  const { pid, stop } = keepRunning(env);
  return {
    stop,
    hostEnvironment: {
      // Not "localhost": another program may hold the same port on ::1, and would get the password.
      LUMVEX_API_ORIGIN: `http://127.0.0.1:${port}`,
      TESSARY_BACKEND_PID: String(pid),
    },
  };
}
