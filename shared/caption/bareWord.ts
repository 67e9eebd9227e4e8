// Combining marks count as part of a word: without them many scripts would lose their last vowel.
const EDGE_PUNCT = /^[^\p{L}\p{M}\p{N}'-]+|[^\p{L}\p{M}\p{N}'-]+$/gu;

/** A word without the punctuation around it, as captions show it. */
export const bareWord = (text: string): string => text.replace(EDGE_PUNCT, '');
