import type { ProjectCommand } from '../../bridge/records/host.ts';
import type { KeyInput } from '../../desktop/types.ts';

/** The typed letter, or the key's place for layouts on which it gives another character. */
const letterOf = ({ key, code }: KeyInput): string | null => {
  if (/^[a-z]$/i.test(key)) return key.toLowerCase();
  return /^Key([A-Z])$/.exec(code)?.[1]?.toLowerCase() ?? null;
};

/** The File command that a key press stands for where no menu bar shows its shortcuts. */
export function fileCommandForInput(input: KeyInput, platform: NodeJS.Platform): ProjectCommand | null {
  if (platform === 'darwin' || input.type !== 'keyDown' || input.repeat) return null;
  if (!input.control || input.meta || input.alt) return null;
  const letter = letterOf(input);
  if (letter === 's') return { kind: input.shift ? 'saveAs' : 'save' };
  if (input.shift) return null;
  if (letter === 'n') return { kind: 'new' };
  return letter === 'o' ? { kind: 'open' } : null;
}
