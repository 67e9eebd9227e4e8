import { create } from 'zustand';
import { forgetTerm, isTerm, learnTerm, type Term } from '../../lib/vocabulary/terms.ts';

const STORAGE_KEY = 'lumvex.vocabulary';

interface VocabularyState {
  /** In the order learned. */
  terms: readonly Term[];
  load(): void;
  /** From now on a word that was heard like `from` reads as `to`, in every transcript. */
  learn(from: string, to: string): void;
  forget(from: string): void;
}

function read(): readonly Term[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '[]');
    return Array.isArray(stored) ? stored.filter(isTerm).map(({ from, to }) => ({ from, to })) : [];
  } catch {
    return [];
  }
}

function write(terms: readonly Term[]): void {
  try {
    localStorage.setItem(STORAGE_KEY, JSON.stringify(terms));
  } catch {
    // Storage is full or disabled: the corrections last until the page closes.
  }
}

/** The word corrections that hold in every transcript. */
export const useVocabulary = create<VocabularyState>((set, get) => {
  const put = (terms: readonly Term[]): void => {
    set({ terms });
    write(terms);
  };
  return {
    terms: [],
    load: () => set({ terms: read() }),
    learn(from, to) {
      const learned = learnTerm(get().terms, from, to);
      if (learned !== get().terms) put(learned);
    },
    forget: (from) => put(forgetTerm(get().terms, from)),
  };
});
