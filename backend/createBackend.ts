/*
 * Opens the whole service on one HTTP server bound to the loopback address and hands back its
 * origin, a way to create accounts and a way to close it. The data folder and the log come first,
 * then the port, since the origin given to auth and to the app contains the port really in use.
 * Requests that arrive while the databases open are held on one shared promise. Closing goes the
 * other way: the server first, then speech, auth and the token store.
 */
import { chmodSync, mkdirSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { getRequestListener } from '@hono/node-server';
import { createAuth } from './accounts/createAuth.ts';
import { createIdentity } from './accounts/identity.ts';
import { makeLocalAccount } from './accounts/localAccount.ts';
import { createOutbox } from './accounts/outbox.ts';
import { standingOf } from './accounts/standing.ts';
import { createTickets } from './accounts/tickets.ts';
import { createSpeech } from './ai/createSpeech.ts';
import { createApp } from './createApp.ts';
import { createLog, type Log } from './data/log.ts';
import { openStore } from './data/openStore.ts';
import { readSecret } from './data/readSecret.ts';
import { createLedger } from './jobs/ledger.ts';
import { createReservations } from './jobs/reservations.ts';
import type { Service } from './service.ts';
import type { Settings } from './settings.ts';
import { createPlans } from './shop/plans.ts';
import { createSchedule } from './social/schedule.ts';

const HOST = '127.0.0.1';

/**
 * Gives the port that was really bound: with port 0 the system picks a free one, and the caller
 * needs that number for the origin. A port already in use rejects through the `error` event.
 */
const listen = (server: Server, port: number) =>
  new Promise<number>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, HOST, () => resolve((server.address() as AddressInfo).port));
  });

/** Everything behind the addresses of one origin. */
async function openService(origin: string, trustedOrigins: string[], settings: Settings, log: Log) {
  const { dataFolder, demoKey, engineProgram, offersScheduling } = settings;
  const { auth, close: closeAuth } = await createAuth({
    file: join(dataFolder, 'accounts.sqlite'),
    origin,
    trustedOrigins,
    secret: readSecret(join(dataFolder, 'secret')),
    outbox: createOutbox(join(dataFolder, 'outbox')),
    log,
  });
  // One connection is shared by all that follows, so a transaction begun in the reservations also
  // covers what the ledger books inside it.
  const store = openStore(join(dataFolder, 'tokens.sqlite'));
  const ledger = createLedger(store);
  const reservations = createReservations(store, ledger);
  const plans = createPlans(store, ledger);
  const speech = createSpeech(engineProgram);
  const service: Service = {
    origin,
    dataFolder,
    auth,
    store,
    ledger,
    reservations,
    plans,
    tickets: createTickets(store),
    schedule: createSchedule(store),
    offersScheduling,
    speech,
    log,
    identify: createIdentity(auth, demoKey),
    // The clock is read at each call, not once at the start.
    standing: (person) => standingOf(person, { ledger, reservations, plans }, Date.now()),
  };
  const close = async () => {
    await speech.close();
    closeAuth();
    store.close();
  };
  const app = createApp(service, trustedOrigins);
  // The listener would otherwise replace this whole process's Request and Response with its own.
  return { service, answer: getRequestListener(app.fetch, { overrideGlobalObjects: false }), close };
}

/** Starts the service on this machine alone; `close` ends it and everything it opened. */
export async function createBackend(
  {
    dataFolder,
    port,
    demoKey = '',
    engineProgram = '',
    offersScheduling = false,
  }: Pick<Settings, 'dataFolder' | 'port'> & Partial<Settings>,
  echo?: Log,
) {
  mkdirSync(dataFolder, { recursive: true });
  // It holds password hashes, and may have been there before with other rights.
  chmodSync(dataFolder, 0o700);
  const log = createLog(join(dataFolder, 'backend.log'), echo);
  const server = createServer();
  // Its messages name the port, so the port comes first; who asks meanwhile waits instead of hanging.
  let open: ReturnType<typeof openService> | undefined;
  // Every request chains onto the same promise, so it is answered at once when the service is open
  // and its connection is cut when opening failed.
  server.on('request', (request, response) => {
    open?.then(
      ({ answer }) => answer(request, response),
      () => response.destroy(),
    );
  });
  const usedPort = await listen(server, port);
  const closeServer = () => {
    // `close` stops new connections but calls back only when the last old one has ended. Cutting
    // those right after it keeps an idle keep-alive connection from delaying the end.
    const closed = new Promise((resolve) => server.close(resolve));
    server.closeAllConnections();
    return closed;
  };

  const origin = `http://${HOST}:${usedPort}`;
  // Not awaited in this statement: the request handler above needs the pending promise to wait on.
  open = openService(
    origin,
    [origin, `http://localhost:${usedPort}`],
    { dataFolder, port: usedPort, demoKey, engineProgram, offersScheduling },
    log,
  );
  // Gives the port back before the error goes on; a server still listening would keep the process
  // alive.
  const { service, close } = await open.catch(async (error) => {
    await closeServer();
    throw error;
  });
  return {
    origin,
    createAccount: (account: Parameters<typeof makeLocalAccount>[1]) =>
      makeLocalAccount(service.auth, account),
    async close(): Promise<void> {
      // Requests have to stop before the databases they use are closed.
      await closeServer();
      await close();
    },
  };
}
