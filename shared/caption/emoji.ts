/**
 * Emoji → the words it goes with, in the letters "a" to "z" and digits only. Words that often mean something else or
 * belong to sad stories too have none: "I think 🧠" is noise, and "he died 💀" mocks whoever says it.
 */
const EMOJI: Readonly<Record<string, string>> = {
  '💵': 'money cash revenue profit millionaire billionaire',
  '💸': 'expensive',
  '📈': 'invest investing',
  '🚀': 'startup',
  '💡': 'ideas',
  '🧠': 'brain brains genius psychology',
  '❤️': 'love',
  '😂': 'hilarious',
  '❌': 'mistake mistakes',
  '🎯': 'goal goals',
  '🤯': 'mindblowing',
  '😴': 'nap',
  '🎉': 'congratulations',
  '🏆': 'won winner champion trophy',
  '💪': 'gym workout',
  '🏃': 'marathon',
  '⏰': 'deadline',
  '📅': 'calendar schedule',
  '📱': 'phone phones app iphone android instagram tiktok',
  '💻': 'computer laptop coding software programming website',
  '🤖': 'ai robot chatgpt',
  '🎥': 'movie film youtube',
  '🎙️': 'podcast microphone',
  '🎵': 'music song songs',
  '🎮': 'gaming',
  '📚': 'books',
  '✍️': 'writer writing',
  '🎨': 'painting',
  '✈️': 'travel vacation',
  '🌍': 'planet',
  '🌊': 'ocean',
  '☀️': 'sunny summer',
  '🌙': 'moon',
  '❄️': 'snow',
  '🌱': 'plants garden',
  '🐶': 'dog dogs puppy',
  '🐱': 'cat cats kitten',
  '🏠': 'house apartment',
  '🍽️': 'dinner lunch',
  '🍕': 'pizza',
  '🍔': 'burger',
  '🥗': 'salad vegetables',
  '☕': 'coffee',
  '💍': 'wedding',
  '🗳️': 'vote election',
  '⚽': 'soccer',
  '🏀': 'basketball',
  '🔒': 'password privacy',
  '🎁': 'gift',
  '🛒': 'shopping',
  '💎': 'diamond',
  '⭐': 'star stars',
  '🙏': 'thanks thank grateful',
  '👋': 'hello hi bye',
  '😍': 'gorgeous',
  '😎': 'awesome',
};

const BY_WORD: ReadonlyMap<string, string> = new Map(
  Object.entries(EMOJI).flatMap(([emoji, words]) =>
    words.split(' ').map((word): [string, string] => [word, emoji]),
  ),
);

/** The emoji of the first word that has one. */
export function pickEmoji(words: readonly string[]): { index: number; emoji: string } | null {
  for (const [index, word] of words.entries()) {
    const emoji = BY_WORD.get(word.toLowerCase().replace(/[^a-z0-9]/g, ''));
    if (emoji) return { index, emoji };
  }
  return null;
}
