import { runProgram } from './runProgram.ts';

/** Runs a function in the system's script host with plain data; null when a person dismissed its dialog. */
export async function runMacScript<T>(action: string, data: unknown): Promise<T | null> {
  const script = `function run([text]) {
  const app = Application.currentApplication();
  app.includeStandardAdditions = true;
  app.activate();
  return JSON.stringify((${action})(app, JSON.parse(text)));
}`;
  const { code, output, errors } = await runProgram('osascript', [
    '-l',
    'JavaScript',
    '-e',
    script,
    JSON.stringify(data),
  ]);
  if (code === 0) return JSON.parse(output || 'null');
  if (errors.includes('-128')) return null;
  throw new Error(`The dialog could not be opened. ${errors}`.trim());
}
