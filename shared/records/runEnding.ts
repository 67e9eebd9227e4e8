/** How a paid run ended. "lost": the engine died without a word, so it has tidied nothing up. */
export type RunEnding = 'done' | 'failed' | 'lost' | 'cancelled';
