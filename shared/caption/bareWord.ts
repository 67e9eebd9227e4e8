// Combining marks count as part of a word: without them many scripts would lose their last vowel. So do the signs that
// are said: "33%", "$250", "#1", "20°", "C++", "&".
const EDGE_PUNCT = /^[^\p{L}\p{M}\p{N}\p{Sc}%°#+&'-]+|[^\p{L}\p{M}\p{N}\p{Sc}%°#+&'-]+$/gu;

/** A word without the punctuation around it, as captions show it. */
export const bareWord = (text: string): string => text.replace(EDGE_PUNCT, '');
