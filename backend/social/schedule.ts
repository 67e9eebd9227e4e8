/*
 * Checks posts that people want to plan, and keeps them and the connected accounts in the store.
 * `parsePost` turns a request's body into a `NewPost` or a sentence of refusal; only its result is
 * meant for `add`, which checks nothing itself. `createSchedule` prepares its statements once, and
 * those that read or delete are bound to an account, so one owner's rows stay out of another's
 * reach.
 */
import { randomUUID } from 'node:crypto';
import { isRec, isStrArr } from '../../shared/general/typeGuards.ts';
import type { Store } from '../data/openStore.ts';

export const PLATFORMS = {
  tiktok: 'TikTok',
  instagram: 'Instagram',
  facebook: 'Facebook',
  youtube: 'YouTube',
  snapchat: 'Snapchat',
} as const;

export type Platform = keyof typeof PLATFORMS;

/**
 * `Object.hasOwn` rather than `in`, which would also accept inherited names such as `toString`.
 */
export const isPlatform = (key: unknown): key is Platform =>
  typeof key === 'string' && Object.hasOwn(PLATFORMS, key);

interface SocialAccount {
  id: string;
  platform: Platform;
  displayName: string;
}

interface NewPost {
  clipId?: string;
  videoUrl: string;
  title?: string;
  caption: string;
  accountIds: string[];
  scheduledAt: string;
  timezone?: string;
}

const text = (value: unknown) => (typeof value === 'string' ? value : undefined);

/** The post of a request's body, or the sentence that says why it can't be scheduled. */
export function parsePost(body: unknown, accounts: readonly SocialAccount[], now: number): NewPost | string {
  if (!isRec(body)) return 'There is nothing to schedule.';
  const videoUrl = text(body.videoUrl) ?? '';
  if (!URL.canParse(videoUrl) || !/^https?:$/.test(new URL(videoUrl).protocol))
    return 'The platforms need an address where they can fetch the video.';
  const { accountIds } = body;
  if (!isStrArr(accountIds) || accountIds.length === 0) return 'Pick at least one account.';
  // An account may have gone since the page listed it, so one unknown id refuses the whole post.
  if (!accountIds.every((id) => accounts.some((account) => account.id === id)))
    return 'One of those accounts is not connected any more.';
  const time = Date.parse(text(body.scheduledAt) ?? '');
  // Negated so that `NaN`, from a missing or unreadable time, is refused too; `time <= now` would
  // let it through, and `toISOString` would then throw.
  if (!(time > now)) return 'Pick a time in the future.';
  // Built field by field, so whatever else the body holds is not stored. The time is brought to
  // UTC: 14:00+02:00 is kept as 12:00Z.
  return {
    clipId: text(body.clipId),
    videoUrl,
    title: text(body.title),
    caption: text(body.caption) ?? '',
    accountIds,
    scheduledAt: new Date(time).toISOString(),
    timezone: text(body.timezone),
  };
}

export type Schedule = ReturnType<typeof createSchedule>;

/** Connected social accounts and their planned posts. */
export function createSchedule(store: Store) {
  const accounts = store.prepare<[string], SocialAccount>(
    'SELECT id, platform, name AS displayName FROM social_account WHERE account = ? ORDER BY platform, name',
  );
  // A row that breaks a uniqueness rule of the table is skipped without an error, and the caller
  // is not told.
  const connect = store.prepare(
    'INSERT INTO social_account (id, account, platform, name) VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING',
  );
  const posts = store.prepare<[string], { id: string; scheduled_at: number; post: string }>(
    'SELECT * FROM social_post WHERE account = ? ORDER BY scheduled_at',
  );
  const add = store.prepare('INSERT INTO social_post (id, account, scheduled_at, post) VALUES (?, ?, ?, ?)');
  const cancel = store.prepare('DELETE FROM social_post WHERE id = ? AND account = ?');

  const accountsOf = (account: string) => accounts.all(account);
  return {
    accountsOf,
    connect(account: string, platform: Platform, name: string): void {
      connect.run(randomUUID(), account, platform, name);
    },
    /** A post whose time has come has failed: no platform is reachable from here. */
    postsOf(account: string, now: number) {
      const platformOf = new Map(accountsOf(account).map(({ id, platform }) => [id, platform]));
      return posts.all(account).map((row) => {
        const { accountIds, ...post } = JSON.parse(row.post) as NewPost;
        // An account that is gone adds nothing, and the set merges accounts of one platform: two
        // on TikTok and one on YouTube give `['tiktok', 'youtube']`.
        const platforms = [...new Set(accountIds.flatMap((id) => platformOf.get(id) ?? []))];
        // Worked out at each reading and not stored; a post due exactly now already counts as
        // failed.
        return { ...post, id: row.id, platforms, status: row.scheduled_at > now ? 'scheduled' : 'failed' };
      });
    },
    add(account: string, post: NewPost): void {
      // The time is kept twice: as a number to sort and compare by, and as text within the post.
      add.run(randomUUID(), account, Date.parse(post.scheduledAt), JSON.stringify(post));
    },
    cancel: (account: string, id: string): boolean => cancel.run(id, account).changes === 1,
  };
}
