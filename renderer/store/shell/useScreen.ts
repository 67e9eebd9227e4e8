import { create } from 'zustand';

/** What a signed-in user looks at; never stored. */
export type Screen = 'editor' | 'buy' | 'account' | 'history';

export const useScreen = create<{ screen: Screen; show(screen: Screen): void }>((set) => ({
  screen: 'editor',
  show: (screen) => set({ screen }),
}));

export const showShop = (): void => useScreen.getState().show('buy');
