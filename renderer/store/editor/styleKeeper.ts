import { isPlainObj } from '../../../shared/looks/lookKeys.ts';
import type { StylePreset } from '../../../shared/records/looks.ts';
import { api } from '../../lib/api/api.ts';
import { mergeStyles, readStyles } from '../../lib/looks/savedStyles.ts';

type Styles = readonly StylePreset[];

/** Where the page holds the list. */
interface StyleShelf {
  read(): Styles;
  write(styles: Styles): void;
}

/** Keeps one account's saved styles the same on this computer and in the account. */
export interface StyleKeeper {
  readonly account: string;
  /** Records that the styles with these names were saved or removed locally. */
  changed(names: readonly string[]): void;
  sync(): Promise<void>;
  stop(): void;
}

const storageKey = (account: string): string => `lumvex.presets.${account}`;

function stored(account: string): { presets: Styles; unsent: string[] } {
  try {
    const kept: unknown = JSON.parse(localStorage.getItem(storageKey(account)) ?? '{}');
    const { presets, unsent } = isPlainObj(kept) ? kept : {};
    return {
      presets: readStyles(presets),
      unsent: Array.isArray(unsent) ? unsent.filter((name) => typeof name === 'string') : [],
    };
  } catch {
    return { presets: [], unsent: [] };
  }
}

const find = (styles: Styles, name: string) => styles.find((style) => style.name === name);

export function createStyleKeeper(account: string, shelf: StyleShelf): StyleKeeper {
  const { presets, unsent: before } = stored(account);
  /** Names of the styles whose change the account hasn't confirmed. */
  const unsent = new Set(before);
  let isStopped = false;
  let isWanted = false;
  let running: Promise<void> | null = null;
  shelf.write(presets);

  function store(): void {
    try {
      localStorage.setItem(
        storageKey(account),
        JSON.stringify({ presets: shelf.read(), unsent: [...unsent] }),
      );
    } catch {
      // Storage is full or turned off: the list holds until the page loads again.
    }
  }

  /** Reads before it writes: another computer may have saved a style since. */
  async function exchange(): Promise<void> {
    const answer = (await api.getPresets()).presets;
    if (isStopped || !Array.isArray(answer)) return;
    const theirs = readStyles(answer);
    const merged = mergeStyles(shelf.read(), theirs, unsent);
    shelf.write(merged);
    store();
    if (unsent.size === 0) return;

    const sent = [...unsent];
    // Styles written by a newer version can't be shown here, but must stay in the account.
    const unread = answer.filter(
      (entry) => readStyles([entry]).length === 0 && !unsent.has(entry?.name as string),
    );
    await api.putPresets([...merged, ...unread]);
    if (isStopped) return;
    for (const name of sent) if (find(shelf.read(), name) === find(merged, name)) unsent.delete(name);
    store();
  }

  async function run(): Promise<void> {
    while (isWanted && !isStopped) {
      isWanted = false;
      // Offline: what is unsent goes with the next exchange.
      await exchange().catch(() => {});
    }
    running = null;
  }

  const sync = (): Promise<void> => {
    isWanted = true;
    running ??= run();
    return running;
  };

  return {
    account,
    changed(names) {
      for (const name of names) unsent.add(name);
      store();
      void sync();
    },
    sync,
    stop() {
      isStopped = true;
    },
  };
}
