import { create } from 'zustand';

interface ConfirmRequest {
  title: string;
  body?: string;
  confirmLabel: string;
  cancelLabel?: string;
  /** A third choice. */
  altLabel?: string;
  danger?: boolean;
}

export type ConfirmAnswer = boolean | 'alt';

interface ConfirmState {
  req: ConfirmRequest | null;
  settle: ((answer: ConfirmAnswer) => void) | null;
  ask(request: ConfirmRequest, settle: (answer: ConfirmAnswer) => void): void;
  answer(answer: ConfirmAnswer): void;
}

/** The one open question of the page; a newer one answers the earlier with a refusal. */
export const useConfirm = create<ConfirmState>((set, get) => ({
  req: null,
  settle: null,
  ask(request, settle) {
    get().settle?.(false);
    set({ req: request, settle });
  },
  answer(answer) {
    const { settle } = get();
    // Cleared first: the asker may ask its next question at once.
    set({ req: null, settle: null });
    settle?.(answer);
  },
}));

const ask = (request: ConfirmRequest): Promise<ConfirmAnswer> =>
  new Promise((resolve) => useConfirm.getState().ask(request, resolve));

export const confirmAction = async (request: ConfirmRequest): Promise<boolean> =>
  (await ask(request)) === true;

export async function chooseAction(request: ConfirmRequest): Promise<'confirm' | 'alt' | 'cancel'> {
  const answer = await ask(request);
  return answer === 'alt' ? 'alt' : answer ? 'confirm' : 'cancel';
}
