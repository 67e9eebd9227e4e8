/*
 * Opens the SQLite file of bookings, jobs, plans and the other tables below, and brings its schema
 * up to date before a caller gets the connection. The file's `user_version` counts the steps it
 * already has: a new file has 0 and runs them all, while a file at 1 skips the first. Missing
 * steps and the new count are committed in one transaction, so a failure halfway leaves the file
 * as it was.
 */
import Database from 'better-sqlite3';

export type Store = Database.Database;

/** Each entry brings the file from one version to the next; only ever append. */
const STEPS = [
  `
  CREATE TABLE booking (
    id INTEGER PRIMARY KEY,
    account TEXT NOT NULL,
    tokens INTEGER NOT NULL,
    -- What the account holds after this booking: no sequence of bookings can take more than there was.
    balance INTEGER NOT NULL CHECK (balance >= 0),
    reason TEXT NOT NULL,
    -- What was booked: the same thing can't be booked twice.
    reference TEXT NOT NULL,
    at INTEGER NOT NULL,
    UNIQUE (reason, reference)
  ) STRICT;
  CREATE INDEX booking_of_account ON booking (account, id);

  CREATE TABLE job (
    id TEXT PRIMARY KEY,
    account TEXT NOT NULL,
    -- Hash of the credential that started it.
    starter TEXT NOT NULL,
    mode TEXT NOT NULL,
    tokens INTEGER NOT NULL,
    state TEXT NOT NULL CHECK (state IN ('active', 'settled', 'refunded')),
    stage TEXT,
    started_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX active_job_of_account ON job (account, started_at) WHERE state = 'active';

  CREATE TABLE plan (
    account TEXT PRIMARY KEY,
    plan TEXT NOT NULL,
    status TEXT NOT NULL CHECK (status IN ('active', 'canceled')),
    -- The order it was taken with, and how many months of it have been booked.
    reference TEXT NOT NULL,
    months INTEGER NOT NULL,
    started_at INTEGER NOT NULL
  ) STRICT;

  CREATE TABLE ticket (
    id TEXT PRIMARY KEY,
    account TEXT NOT NULL,
    purpose TEXT NOT NULL,
    details TEXT NOT NULL,
    expires_at INTEGER NOT NULL
  ) STRICT;

  CREATE TABLE saved_styles (account TEXT PRIMARY KEY, list TEXT NOT NULL) STRICT;

  CREATE TABLE social_account (
    id TEXT PRIMARY KEY,
    account TEXT NOT NULL,
    platform TEXT NOT NULL,
    name TEXT NOT NULL,
    UNIQUE (account, platform, name)
  ) STRICT;

  CREATE TABLE social_post (
    id TEXT PRIMARY KEY,
    account TEXT NOT NULL,
    scheduled_at INTEGER NOT NULL,
    post TEXT NOT NULL
  ) STRICT;
  CREATE INDEX social_post_of_account ON social_post (account, scheduled_at);
  `,
  `
  -- Speech that was heard for caption previews.
  CREATE TABLE preview_use (account TEXT NOT NULL, at INTEGER NOT NULL, seconds REAL NOT NULL) STRICT;
  CREATE INDEX preview_use_of_account ON preview_use (account, at);
  `,
];

export function openStore(file: string): Store {
  const store = new Database(file);
  store.pragma('journal_mode = WAL');
  // Paid tokens must outlast a power cut as well, which WAL's default doesn't promise.
  store.pragma('synchronous = FULL');
  store
    .transaction(() => {
      // Read only once `immediate` has taken the write lock. Of two processes opening a new file
      // together, the second waits, then finds the finished version and runs nothing; reading
      // before the lock, both could try to create the same tables.
      const version = store.pragma('user_version', { simple: true }) as number;
      for (const step of STEPS.slice(version)) store.exec(step);
      // Taken from the array's length, so appending a step is all that a schema change needs.
      store.pragma(`user_version = ${STEPS.length}`);
    })
    .immediate();
  return store;
}
