const LOOK_MS = 20;
const READ_LIMIT_MS = 1_000;

const hasOpenReads = () => process.getActiveResourcesInfo().some((kind) => kind.startsWith('FSReq'));

/**
 * Ends this process, also while it reads from a drive that has stopped answering: Node waits for such a read, which never
 * comes back.
 */
export async function endProcess(): Promise<never> {
  for (const startedAt = Date.now(); hasOpenReads() && Date.now() - startedAt < READ_LIMIT_MS; )
    await new Promise((resolve) => setTimeout(resolve, LOOK_MS));
  // After every other listener, which may still have something to tidy up.
  if (hasOpenReads()) process.once('exit', () => process.kill(process.pid, 'SIGKILL'));
  process.exit();
}
