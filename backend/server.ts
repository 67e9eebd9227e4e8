import { createBackend } from './createBackend.ts';
import { readSettings } from './settings.ts';

/**
 * `node server.mjs` serves until it is ended, and prints "Tessary backend ready at <origin>" once it answers.
 * `node server.mjs --create-account <email>` makes a local account, or gives the one that is there a new password,
 * and prints it as one line of JSON: {"email", "password"}. It may run beside the service.
 */
async function main() {
  const settings = readSettings(process.env);
  const [command, email] = process.argv.slice(2);
  if (command === '--create-account') {
    if (!email) throw new Error('Name the address: --create-account you@example.com');
    const backend = await createBackend({ ...settings, port: 0 });
    const { password } = await backend.createAccount({ email });
    await backend.close();
    console.log(JSON.stringify({ email, password }));
    return;
  }
  const backend = await createBackend(settings, (line) => console.log(line));
  const end = () => void backend.close().then(() => process.exit(0));
  process.once('SIGINT', end);
  process.once('SIGTERM', end);
  // Stdin closes when the parent process exits, even after a crash.
  if (process.env.TESSARY_BACKEND_FOLLOWS_INPUT) process.stdin.resume().once('end', end);
  console.log(`Tessary backend ready at ${backend.origin}`);
}

main().catch((error: NodeJS.ErrnoException) => {
  console.error(
    error.code === 'EADDRINUSE'
      ? 'The backend could not start: its port is taken. Choose another with TESSARY_BACKEND_PORT.'
      : `The backend could not start: ${error.message}`,
  );
  process.exit(1);
});
