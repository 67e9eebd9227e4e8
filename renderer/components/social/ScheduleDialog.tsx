/*
 * Renders the posting dialog from a draft object that usePostDraft owns. ScheduleDialog reads the
 * open flag and clip context from the useSchedule store, passes both to the hook, and hands the
 * resulting draft to Accounts and Upcoming, so none of them holds state of its own. Edits go back
 * through the draft's change and toggle, and the buttons call its actions, whose progress returns
 * as busy and error.
 */
import { defaultWhen, platformLabel, scheduleBlockReason, UPCOMING_LABEL } from '../../lib/social/posting.ts';
import { useSchedule } from '../../store/exports/useSchedule.ts';
import { Button } from '../controls/Button.tsx';
import { Dialog } from '../controls/Dialog.tsx';
import fields from '../controls/field.module.css';
import { Group } from '../controls/Group.tsx';
import { StatusLine } from '../controls/StatusLine.tsx';
import styles from './ScheduleDialog.module.css';
import { usePostDraft } from './usePostDraft.ts';

/**
 * Takes its shape from the hook's return value, so a field added there reaches both sections
 * without a second declaration.
 */
type Props = { draft: ReturnType<typeof usePostDraft> };

/**
 * The refresh link appears once connectPending is set, which happens after the connection page has
 * been opened outside the app. Nothing here learns when that page is finished, so the user asks
 * for the new list by hand.
 */
const Accounts = ({
  draft: { accounts, selected, busy, connectPending, toggle, connect, loadAccounts },
}: Props) => (
  <Group label="Accounts">
    {accounts.length === 0 && <p className={styles.muted}>No accounts connected yet.</p>}
    {accounts.map(({ id, platform, displayName }) => (
      <label key={id} className={`${fields.check} ${styles.account}`}>
        <input type="checkbox" checked={selected.includes(id)} onChange={() => toggle(id)} />
        {platformLabel(platform)}
        <span className={styles.muted}>{displayName}</span>
      </label>
    ))}
    <div className={styles.line}>
      <Button disabled={busy === 'connect'} onClick={connect}>
        {busy === 'connect' ? 'Opening…' : 'Connect account'}
      </Button>
      {connectPending && (
        <Button look="link" onClick={loadAccounts}>
          I've connected — refresh
        </Button>
      )}
    </div>
  </Group>
);

function Upcoming({ draft: { posts, cancelPost } }: Props) {
  // A status counts as upcoming when it is a key of UPCOMING_LABEL; the same test guarantees that
  // the label looked up for each row below exists.
  const upcoming = posts.filter(({ status }) => status in UPCOMING_LABEL);
  if (upcoming.length === 0) return null;
  return (
    <Group label="Upcoming">
      {upcoming.map(({ id, platforms, scheduledAt, status }) => (
        <div key={id} className={styles.line}>
          <span>
            {platforms.map(platformLabel).join(', ')}
            <span className={styles.muted}>
              {` · ${new Date(scheduledAt).toLocaleString()} · ${UPCOMING_LABEL[status]}`}
            </span>
          </span>
          <Button look="link" onClick={() => cancelPost(id)}>
            Cancel
          </Button>
        </div>
      ))}
    </Group>
  );
}

/** Plans a post of one clip to the connected social accounts. */
export function ScheduleDialog() {
  const { open, ctx, close } = useSchedule();
  // Must run before the early return: hooks have to be called in the same order on every render,
  // and calling it while closed is what keeps a half-written caption for the next opening.
  const draft = usePostDraft(open, ctx);
  if (!open) return null;
  const { caption, when, timezone, busy, error, change } = draft;
  // A non-empty reason disables the main button and appears both as its tooltip and as text above
  // it; null leaves the button usable. The check depends on the clip alone, while accounts and
  // time are checked on pressing.
  const blocked = scheduleBlockReason(ctx);
  const whenLabel = `When (${timezone})`;

  // Needs a transcript, so without one the button is disabled and its tooltip says why.
  const generate = (
    <Button
      look="link"
      disabled={busy === 'caption' || !ctx.transcript}
      title={ctx.transcript ? undefined : 'No transcript available to generate a caption from.'}
      onClick={draft.generate}
    >
      {busy === 'caption' ? 'Generating…' : 'Generate caption'}
    </Button>
  );

  return (
    <Dialog
      title="Schedule clip"
      hasCloseButton
      closesOnEscape={false}
      place="top"
      className={styles.dialog}
      onClose={close}
    >
      <div className={styles.form}>
        <Accounts draft={draft} />
        <Group label="Caption" action={generate}>
          <textarea
            className={fields.field}
            rows={3}
            aria-label="Caption"
            placeholder="Write a caption, or generate one…"
            value={caption}
            onChange={(event) => change({ caption: event.target.value })}
          />
        </Group>
        <Group label={whenLabel}>
          <input
            className={fields.field}
            type="datetime-local"
            aria-label={whenLabel}
            min={defaultWhen()}
            value={when}
            onChange={(event) => change({ when: event.target.value })}
          />
        </Group>
        <StatusLine status={error ? { kind: 'err', text: error } : null} />
        {blocked && <p className={styles.muted}>{blocked}</p>}
        <Button
          look="main"
          disabled={busy === 'schedule' || !!blocked}
          title={blocked ?? undefined}
          onClick={draft.schedule}
        >
          {busy === 'schedule' ? 'Scheduling…' : 'Schedule'}
        </Button>
        <Upcoming draft={draft} />
      </div>
    </Dialog>
  );
}
