import type { StylePreset } from '../../../shared/records/looks.ts';
import { withFreeNames } from '../../lib/looks/savedStyles.ts';
import { withoutSample } from '../../lib/looks/withoutSample.ts';
import { useAuth } from '../account/useAuth.ts';
import type { GetEditor, SetEditor } from './editorState.ts';
import { createStyleKeeper, type StyleKeeper } from './styleKeeper.ts';

export interface SavedStyleOperations {
  /** Saves the current look, replacing any style of the same name. */
  savePreset(name: string): void;
  applyCustomPreset(name: string): void;
  removePreset(name: string): void;
  /** Puts a removed style back where it stood. */
  restorePreset(preset: StylePreset, at: number): void;
  /** Adds the styles of a share code; returns how many. */
  importPresets(presets: readonly StylePreset[]): number;
  /** Shows the styles of whoever is signed in: first those kept on this computer, then the account's. */
  loadPresets(): Promise<void>;
}

export function savedStyleOperations(set: SetEditor, get: GetEditor): SavedStyleOperations {
  let keeper: StyleKeeper | null = null;

  const change = (customPresets: readonly StylePreset[], names: readonly string[]): void => {
    set({ customPresets });
    keeper?.changed(names);
  };
  const without = (name: string) => get().customPresets.filter((preset) => preset.name !== name);

  return {
    savePreset: (name) => change([...without(name), { name, config: get().snapshot() }], [name]),

    applyCustomPreset(name) {
      const preset = get().customPresets.find((candidate) => candidate.name === name);
      if (!preset) return;
      const { watermark } = preset.config;
      const { text, png } = get().watermark;
      // A style that was saved before there was a watermark would take away the one that its user has made since.
      const isNobodys = !watermark.png && withoutSample(watermark) !== watermark;
      get().applyPresetConfig({
        ...preset.config,
        watermark: isNobodys ? { ...watermark, text, png } : watermark,
      });
    },

    removePreset(name) {
      const rest = without(name);
      if (rest.length < get().customPresets.length) change(rest, [name]);
    },

    restorePreset(preset, at) {
      const { customPresets } = get();
      if (customPresets.some(({ name }) => name === preset.name)) return;
      change(customPresets.toSpliced(Math.max(0, at), 0, preset), [preset.name]);
    },

    importPresets(presets) {
      const { customPresets } = get();
      const added = withFreeNames(customPresets, presets);
      if (added.length > 0)
        change(
          [...customPresets, ...added],
          added.map(({ name }) => name),
        );
      return added.length;
    },

    async loadPresets() {
      const account = useAuth.getState().user?.id;
      if (keeper?.account !== account) {
        keeper?.stop();
        set({ customPresets: [] });
        keeper = account
          ? createStyleKeeper(account, {
              read: () => get().customPresets,
              write: (customPresets) => set({ customPresets }),
            })
          : null;
      }
      await keeper?.sync();
    },
  };
}
