/*
 * Offers the logs and diagnostics for sharing with support. The export and copy actions run
 * through one `attempt`, so they share a single status line and the text each returns is its
 * success message. Opening the log folder bypasses it and reports nothing here.
 */
import { lumvex } from '../../../bridge/client.ts';
import { Button } from '../controls/Button.tsx';
import { StatusLine } from '../controls/StatusLine.tsx';
import styles from './Account.module.css';
import { AccountCard } from './AccountCard.tsx';
import { useAttempt } from './useAttempt.ts';

/**
 * An empty path is returned as it is, so no "Saved logs to" message is built without a place to
 * name.
 */
async function exportLogs(): Promise<string> {
  const path = await lumvex().exportLogs();
  return path && `Saved logs to ${path}`;
}

/**
 * The text has to arrive before it can be written; a failure of either step rejects and leads to
 * the same error text.
 */
async function copyDiagnostics(): Promise<string> {
  await navigator.clipboard.writeText(await lumvex().copyDiagnostics());
  return 'Diagnostics copied to your clipboard.';
}

export function DiagnosticsCard() {
  const { status, attempt } = useAttempt();
  return (
    <AccountCard
      title="Diagnostics"
      note="If something goes wrong, export your logs or copy your diagnostics and share them with support on Discord."
    >
      <div className={styles.wrap}>
        <Button onClick={() => void attempt(exportLogs, "Couldn't export your logs.")}>Export logs</Button>
        <Button onClick={() => void attempt(copyDiagnostics, "Couldn't copy diagnostics.")}>
          Copy diagnostics
        </Button>
        <Button onClick={() => void lumvex().openLogFolder()}>Open log folder</Button>
      </div>
      <StatusLine status={status} />
    </AccountCard>
  );
}
