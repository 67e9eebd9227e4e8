import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * Keeps the browser from offering to save the password after a sign-in: its bubble covers the window, and it would
 * store the password without the system's key ring. No flag does that.
 */
export function quietProfile(profile: string): void {
  const folder = join(profile, 'Default');
  const file = join(folder, 'Preferences');
  let preferences: { credentials_enable_service?: boolean } | null = null;
  try {
    preferences = JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    // A new profile has none, and the browser itself starts afresh from broken ones.
  }
  if (preferences?.credentials_enable_service === false) return;
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    writeFileSync(file, JSON.stringify({ ...preferences, credentials_enable_service: false }), {
      mode: 0o600,
    });
  } catch {
    // On a full disk the window opens all the same.
  }
}
