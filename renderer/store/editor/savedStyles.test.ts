/*
 * Checks how the styles saved on the page, those kept in local storage and those of the signed-in
 * account are brought together. The backend and the storage are maps outside the store's modules,
 * so they outlast a simulated reload while the modules themselves start anew. Tests sign in,
 * change the list, wait for the sync and then compare what the page shows with what the account
 * holds.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { caption0, title0, wm0 } from '../../../shared/looks/defaultLooks.ts';
import type { StylePreset } from '../../../shared/records/looks.ts';

/** What each account keeps on the backend; a request fails while the page is offline. */
const accounts = new Map<string, StylePreset[]>();
let online = true;
let puts = 0;
/**
 * Runs when the backend has read its list but not yet answered, so a test can change something in
 * between.
 */
let whileAsked = () => {};
const stored = new Map<string, string>();

// Like the real storage, it answers null for a key that was never set.
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => void stored.set(key, value),
});
vi.mock('../../lib/api/api.ts', () => ({
  api: {
    async getPresets() {
      // Taken before the first wait, so the answer belongs to the account that asked, even if
      // `whileAsked` signs in another.
      const account = who();
      if (!online) throw new Error('offline');
      const presets = accounts.get(account) ?? [];
      await Promise.resolve();
      whileAsked();
      return { presets };
    },
    async putPresets(presets: StylePreset[]) {
      if (!online) throw new Error('offline');
      puts++;
      // Copied as a request would copy it, so later changes on the page can't reach the account's
      // list.
      accounts.set(who(), JSON.parse(JSON.stringify(presets)));
    },
  },
}));

/**
 * Filled anew by each restart. The helpers below read it at every call and so never hold on to a
 * store from before the reload.
 */
let modules: [typeof import('./useEditor.ts'), typeof import('../account/useAuth.ts')];
const editor = () => modules[0].useEditor.getState();
const who = (): string => modules[1].useAuth.getState().user!.id;
const shown = () => editor().customPresets.map(({ name }) => name);
const kept = (id = 'ada') => accounts.get(id)?.map(({ name }) => name);

const style = (name: string): StylePreset => ({
  name,
  config: { style: name, caption: caption0(), title: title0(), watermark: wm0(), music: null },
});

async function signIn(id: string | null): Promise<void> {
  // The user has to be set first, because `loadPresets` reads from there whose styles to show.
  modules[1].useAuth.setState({ user: id ? { id, email: `${id}@x`, name: id } : null });
  await editor().loadPresets();
}
/** Until the page and the account agree, or both have given up. */
const settled = () => editor().loadPresets();

/** The page loads again: only the storage is left. */
async function restart(): Promise<void> {
  // Both modules are imported after the same reset, so the store and the test share one `useAuth`.
  vi.resetModules();
  modules = [await import('./useEditor.ts'), await import('../account/useAuth.ts')];
}

beforeEach(async () => {
  accounts.clear();
  stored.clear();
  [online, puts, whileAsked] = [true, 0, () => {}];
  await restart();
});

describe('the account’s list', () => {
  it('is never wiped by a page that hasn’t read it', async () => {
    accounts.set('ada', [style('A'), style('B')]);
    online = false;
    await signIn('ada');
    editor().savePreset('C');
    editor().savePreset('B');
    await settled();
    // The account couldn't be read, so nothing may be sent to it, though the page already shows
    // both new styles.
    expect([puts, shown()]).toEqual([0, ['C', 'B']]);

    await restart();
    online = true;
    await signIn('ada');
    // After the reload the two saved styles come from the storage, and A from the account joins
    // them.
    expect(kept()).toEqual(['C', 'B', 'A']);
    expect(shown()).toEqual(kept());
    // B is the one saved on the page, with the look of that moment: the account's older B had its
    // own name as its style.
    expect(accounts.get('ada')![1]!.config.style).toBe('Anton');
  });

  it('takes what was saved and removed while its answer was under way', async () => {
    accounts.set('ada', [style('A'), style('B')]);
    await signIn('ada');
    whileAsked = () => {
      // Cleared first, so that a second request during the same sync doesn't repeat the changes.
      whileAsked = () => {};
      editor().removePreset('A');
      editor().savePreset('C');
    };
    await settled();
    expect([shown(), kept()]).toEqual([
      ['B', 'C'],
      ['B', 'C'],
    ]);
  });

  it('keeps what another computer saved, and styles of a newer version', async () => {
    accounts.set('ada', [style('A')]);
    await signIn('ada');
    const newer = { name: 'Newer', config: { shape: 2 } } as unknown as StylePreset;
    // The answer under way still holds A and lacks C, as does this case in reverse: the list has
    // grown elsewhere since the page last read it.
    accounts.set('ada', [style('A'), style('Elsewhere'), newer]);
    editor().savePreset('C');
    await settled();
    // The entry with an unknown shape is sent back with the others, but isn't shown.
    expect(kept()).toEqual(['A', 'C', 'Elsewhere', 'Newer']);
    expect(shown()).toEqual(['A', 'C', 'Elsewhere']);
  });

  it('that answers empty leaves the styles on this computer', async () => {
    accounts.set('ada', [style('A')]);
    await signIn('ada');
    // An empty answer isn't taken for a removal: A stays on the page, and nothing is sent.
    accounts.set('ada', []);
    await settled();
    expect([puts, shown()]).toEqual([0, ['A']]);
  });

  it('stays with its account, also when an answer comes late', async () => {
    accounts.set('ada', [style('A')]);
    accounts.set('bob', [style('B')]);
    await signIn('ada');
    let bob: Promise<void> | undefined;
    whileAsked = () => {
      whileAsked = () => {};
      bob = signIn('bob');
    };
    editor().savePreset('Late');
    // Saving starts a sync without handing out its promise, so the test waits until the hook has
    // run.
    await expect.poll(() => bob !== undefined).toBe(true);
    await bob;
    expect([shown(), kept('bob')]).toEqual([['B'], ['B']]);
    await signIn(null);
    expect(shown()).toEqual([]);
    await signIn('ada');
    // The style saved just before the switch wasn't lost: it reaches its own account at the next
    // sign-in.
    expect(kept()).toEqual(['A', 'Late']);
  });
});

it('reads the valid entries of a damaged local list', async () => {
  online = false;
  // Only the first entry has a usable config, and it must survive the two beside it. The other
  // account's text is no JSON at all and gives an empty list.
  stored.set('lumvex.presets.ada', JSON.stringify({ presets: [style('A'), { name: 'B', config: 7 }, null] }));
  stored.set('lumvex.presets.bob', '{');
  await signIn('ada');
  expect(shown()).toEqual(['A']);
  await signIn('bob');
  expect(shown()).toEqual([]);
});

it('names, replaces and brings back styles', async () => {
  await signIn('ada');
  expect(editor().importPresets([])).toBe(0);
  editor().importPresets([style('Bold'), style('Thin')]);
  // Two styles of one name in a single import must also differ from each other, hence "(imported)"
  // and "(imported 2)".
  expect(editor().importPresets([style('Bold'), style('Bold')])).toBe(2);
  editor().importPresets([style('Bold')]);
  expect(shown()).toEqual(['Bold', 'Thin', 'Bold (imported)', 'Bold (imported 2)', 'Bold (imported 3)']);

  const [bold, thin] = editor().customPresets;
  editor().removePreset('Thin');
  editor().restorePreset(thin!, 1);
  editor().savePreset('Bold');
  // Does nothing, because a Bold exists again: saving it has put it at the end, and an older one
  // may not replace it.
  editor().restorePreset(bold!, 0);
  expect(shown()).toEqual(['Thin', 'Bold (imported)', 'Bold (imported 2)', 'Bold (imported 3)', 'Bold']);

  editor().setCaption({ size: 20 });
  editor().applyCustomPreset('Thin');
  expect(editor()).toMatchObject({ style: 'Thin', caption: { size: 62 } });
  await settled();
  expect(kept()).toEqual(shown());
});

// The first style has just the sample watermark, so the user's own text stays; the second brings a
// text of its own, which wins.
it.each([
  ['one that was saved without a watermark', wm0(), '@ada'],
  ['one with its own watermark', { ...wm0(), text: '@studio' }, '@studio'],
])('%s, applied over "@ada"', (_, watermark, text) => {
  editor().importPresets([{ name: 'Old', config: { ...editor().snapshot(), watermark } }]);
  editor().setText('wm', '@ada');
  editor().applyCustomPreset('Old');
  expect(editor().watermark.text).toBe(text);
});
