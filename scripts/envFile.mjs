import { chmodSync, existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ROOT } from './setup.mjs';

const ENV_FILE = join(ROOT, '.env');

const textOf = (file) => (existsSync(file) ? readFileSync(file, 'utf8') : '');
const lineOf = (name) => new RegExp(`^[ \\t]*${name}[ \\t]*=[ \\t]*(.*)$`, 'm');

/** A setting of the launching environment or of the environment files, in the order in which the host reads them. */
export function readSetting(name) {
  if (process.env[name] !== undefined) return process.env[name];
  for (const file of [ENV_FILE, join(ROOT, '.env.local')]) {
    const value = textOf(file).match(lineOf(name))?.[1];
    if (value !== undefined) return value.trim().replace(/^(["'])(.*)\1$/, '$2');
  }
  return undefined;
}

/** Writes settings into ".env", in the place of their former lines, readable by its owner only. */
export function writeSettings(comment, settings) {
  let text = textOf(ENV_FILE);
  const missing = [];
  for (const [name, value] of Object.entries(settings)) {
    const line = `${name}=${value}`;
    if (lineOf(name).test(text)) text = text.replace(lineOf(name), () => line);
    else missing.push(line);
  }
  if (missing.length > 0) {
    if (text !== '' && !text.endsWith('\n')) text += '\n';
    text += [`# ${comment}`, ...missing, ''].join('\n');
  }
  writeFileSync(ENV_FILE, text, { mode: 0o600 });
  chmodSync(ENV_FILE, 0o600);
}
