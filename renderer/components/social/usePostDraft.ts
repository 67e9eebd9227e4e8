/*
 * Keeps the state of a social post being prepared and runs the requests that fill, send and cancel
 * it. All of it sits in one draft object, changed by merging partial fields, so requests that
 * overlap don't undo each other's results. Opening the dialog reloads accounts and posts. User
 * actions that show progress go through whileBusy, which wraps ask; ask turns a rejected request
 * into a log entry and, where wording is given, a visible error.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { lumvex } from '../../../bridge/client.ts';
import { errorText } from '../../../shared/general/errorText.ts';
import { api, type ScheduledPost, type SocialAccount } from '../../lib/api/api.ts';
import { rlog } from '../../lib/log/rlog.ts';
import { defaultWhen, scheduleBlockReason } from '../../lib/social/posting.ts';
import type { ScheduleContext } from '../../store/exports/useSchedule.ts';

const log = rlog('schedule');

interface PostDraft {
  accounts: readonly SocialAccount[];
  posts: readonly ScheduledPost[];
  /** In the order in which they were ticked. */
  selected: readonly string[];
  caption: string;
  when: string;
  timezone: string;
  /**
   * Names the one action in progress; it also serves as the action's name in the log.
   */
  busy: 'connect' | 'caption' | 'schedule' | null;
  error: string | null;
  connectPending: boolean;
}

/**
 * A function rather than a constant, so that the default time is worked out when the hook first
 * mounts and not when the module loads.
 */
const emptyDraft = (): PostDraft => ({
  accounts: [],
  posts: [],
  selected: [],
  caption: '',
  when: defaultWhen(),
  timezone: Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC',
  busy: null,
  error: null,
  connectPending: false,
});

/** What the posting dialog holds, kept while it is closed, and what its buttons do. */
export function usePostDraft(isOpen: boolean, { clipId, transcript, title, videoUrl }: ScheduleContext) {
  const [draft, setDraft] = useState(emptyDraft);
  // Merges into the state as it is at that moment. Spreading the rendered draft instead would let
  // a slow request put back an old caption typed over in the meantime.
  const change = (fields: Partial<PostDraft>) => setDraft((before) => ({ ...before, ...fields }));

  /** A failure is logged, and shown when `tell` has words for it. */
  async function ask(
    what: string,
    work: () => Promise<unknown>,
    tell?: (why: string) => string,
  ): Promise<void> {
    try {
      await work();
    } catch (failure) {
      log.error(`${what} failed`, { error: errorText(failure) });
      if (tell) change({ error: tell(errorText(failure)) });
    }
  }

  async function whileBusy(
    busy: NonNullable<PostDraft['busy']>,
    work: () => Promise<unknown>,
    tell: (why: string) => string,
  ) {
    change({ busy, error: null });
    // Since ask catches what the work throws, the next line runs after a failure too, and the
    // button doesn't stay disabled.
    await ask(busy, work, tell);
    change({ busy: null });
  }

  const loadAccounts = () =>
    ask(
      'load accounts',
      async () => change({ accounts: [...(await api.socialAccounts()).accounts] }),
      () => "Couldn't load connected accounts.",
    );
  // Passes no wording, so a failure is only logged and the earlier list stays.
  const loadPosts = () =>
    ask('load posts', async () => change({ posts: [...(await api.listScheduledPosts()).posts] }));

  // An effect event sees the latest render without being a dependency, so the loads run when
  // isOpen turns true and not on every render while the dialog is open.
  const onOpen = useEffectEvent(() => {
    change({ error: null });
    void loadAccounts();
    void loadPosts();
  });
  useEffect(() => {
    if (isOpen) onOpen();
  }, [isOpen]);

  const { accounts, selected, caption, when, timezone } = draft;

  async function connect() {
    await lumvex().openExternal((await api.socialConnect()).url);
    change({ connectPending: true });
  }

  async function generate() {
    // Picks by the order of the account list, not of ticking: with accounts A, B listed and B
    // ticked before A, the caption is written for A's platform. With nothing ticked it falls back
    // to 'tiktok'.
    const platform = accounts.find(({ id }) => selected.includes(id))?.platform ?? 'tiktok';
    const written = (await api.generateCaption(transcript ?? '', platform)).caption;
    // An empty answer leaves what the user has already written.
    if (written) change({ caption: written });
  }

  function schedule() {
    // A datetime-local value carries no offset, so it is read in the machine's local time;
    // toISOString below turns it into UTC.
    const at = new Date(when);
    if (!videoUrl) return change({ error: scheduleBlockReason({ videoUrl }) });
    if (selected.length === 0) return change({ error: 'Pick at least one account.' });
    // Written as a negation so that an emptied field is refused too: its time is NaN, for which
    // every comparison is false. Past this line toISOString can't throw on an invalid date.
    if (!(at.getTime() > Date.now())) return change({ error: 'Pick a time in the future.' });
    const post = {
      clipId,
      videoUrl,
      title,
      caption,
      accountIds: [...selected],
      scheduledAt: at.toISOString(),
      timezone,
    };
    // The caption and ticks are cleared only once the post is accepted, so a failed attempt can be
    // repeated. The reload handles its own failure and therefore can't make a successful post look
    // failed.
    const send = async () => {
      await api.schedulePost(post);
      change({ caption: '', selected: [] });
      await loadPosts();
    };
    void whileBusy('schedule', send, (why) => `Scheduling failed. ${why}`);
  }

  return {
    ...draft,
    change,
    loadAccounts,
    schedule,
    toggle: (id: string) =>
      change({ selected: selected.includes(id) ? selected.filter((one) => one !== id) : [...selected, id] }),
    connect: () => whileBusy('connect', connect, () => "Couldn't start account connection."),
    generate: () => whileBusy('caption', generate, () => 'Caption generation failed.'),
    // Reloads the list only after the cancellation succeeds; a failure is logged and the row
    // stays.
    cancelPost: (id: string) => ask('cancel', () => api.cancelScheduledPost(id).then(loadPosts)),
  };
}
