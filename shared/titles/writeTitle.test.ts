/*
 * Pins down which title comes out of a piece of speech, and when none should. Texts become words
 * through saidWords and go through the whole of writeTitle, so a change in how sentences, terms or
 * phrases are found can fail a row here. The first table is mostly about picking and rewording a
 * phrase, the second about refusing one, and the last test about words without their marks.
 */
import { expect, test } from 'vitest';
import { saidWords } from '../../tests/drivers/records/saidWords.ts';
import { bareWord } from '../caption/bareWord.ts';
import { writeTitle } from './writeTitle.ts';

// Rows are what is said and the title expected. Weights compete across all sentences of a text, so
// the rest of a text counts too: in titleFor, a phrase with two terms counted 2 and 1, in a text
// of 10 terms, gains min(0.5, 1.75 × 3 / 10) = 0.5 for its share and 0.7 × 1 / 2 = 0.35 for the
// repeated term. Shortening a row's second sentence can therefore change its winner. A question
// needs a sentence after it, or titleFor drops it.
test.each([
  [
    'What I tell young bakers is that you have to close one day a week. The oven and the flour can wait for you.',
    'Close one day a week',
  ],
  [
    'And the question we kept coming back to was, okay, how do we keep the night trains full in winter? We looked at the timetable and the prices and the timetable won.',
    'How do we keep the night trains full in winter?',
  ],
  [
    'If you want to learn the violin as an adult, you have to accept that the neighbours will hear it. The neighbours and the violin will get used to each other.',
    'How to learn the violin as an adult',
  ],
  [
    'We had this big spreadsheet with all the boats in it. And basically nobody reads the safety card, which we found out when we asked people at the exit.',
    'Nobody reads the safety card',
  ],
  [
    'She was like, "Why are you still renting the tools?" The tools and the rent were half of my money.',
    'Why are you still renting the tools?',
  ],
  ['The way you keep a choir together is you feed them.', 'How you keep a choir together'],
  [
    "You can't teach a dog anything when it's hungry, or you can, but it learns the wrong thing.",
    "You can't teach a dog anything when it's hungry",
  ],
  [
    "You go to the market and you look at the fish. Don't buy the fish that smells like fish, because fresh fish smells like the sea.",
    "Don't buy the fish that smells like fish",
  ],
  ["What's really important in a small kitchen is to clean while you cook.", 'Clean while you cook'],
  [
    'The mistake that almost every new pilot makes is looking at the instruments. The instruments and the horizon say the same thing, but one is faster.',
    'The mistake that almost every new pilot makes',
  ],
  [
    'The worst mistake to make when your boat is old is to buy a new sail.',
    'The worst mistake to make when your boat is old',
  ],
  [
    'You have to be able to say no to your best customers.',
    'You have to be able to say no to your best customers',
  ],
  ['She explains how doctors read a map.', 'How doctors read a map'],
  ['I tell them, buy the second cheapest tent. We keep ours in the car.', 'Buy the second cheapest tent'],
  [
    'We were losing about half of our bees every winter. It turns out bees die of damp, not of cold.',
    'Bees die of damp, not of cold',
  ],
  [
    "So in the end, a good map leaves most things out. That's what makes the map and the walk so different from a photograph.",
    'A good map leaves most things out',
  ],
  [
    'One thing I learned from my grandfather is never sharpen a knife in a hurry. You see the scar and the knife here.',
    'Never sharpen a knife in a hurry',
  ],
  [
    "So I think if you can't tune a piano, you can't sell one.",
    "If you can't tune a piano, you can't sell one",
  ],
  ['The premise of the class is that everybody can learn to swim.', 'Everybody can learn to swim'],
  ['No one wants to row in the rain.', 'No one wants to row in the rain'],
  ["Don't, like, open the hive at night.", "Don't open the hive at night"],
  ["There's a lot going on in that, and then you move into the process.", ''],
  [
    'It was a Tuesday, I think. The sheep were already on the other side. We had a couple of dogs with us.',
    '',
  ],
])('the title is what can be read alone: %s', (text, title) => {
  // The match is exact, so capitals, a kept question mark and a dropped full stop are all part of
  // what is tested.
  expect(writeTitle(saidWords(text))).toBe(title);
});

test.each([
  // It points at something unsaid.
  ['They told us that it would rain.', ''],
  ['He never sold them to anybody.', ''],
  ['Never buy a boat from that man.', ''],
  ['Everybody in the village knows that that costs money.', ''],
  ['Never buy a boat in this country.', 'Never buy a boat in this country'],
  ["It's hard to sell boats in winter.", "It's hard to sell boats in winter"],
  ["It's never too late to sell a boat.", "It's never too late to sell a boat"],
  ["It's never going to be easy to sell boats.", ''],
  // It was denied, or others say so.
  ["I don't think that cheap paint saves money.", "I don't think that cheap paint saves money"],
  ['People think cheap paint saves money.', 'People think cheap paint saves money'],
  ['Nobody in this town knows how to price a boat.', ''],
  ['We have no evidence that bees sleep at night.', 'We have no evidence that bees sleep at night'],
  // It was a warning.
  ['The worst thing you can do is hurry a sick horse.', 'The worst thing you can do is hurry a sick horse'],
  ['What you should never do is feed white bread to the swans.', ''],
  // Its condition would be cut off, or read like a reason.
  ["Don't buy the boat, if you're going to sell it in winter.", ''],
  ['You can scale a bakery forever, if you hire well enough and keep the old recipes in the family.', ''],
  // What stands before or follows would be missing, or run on.
  ['When we sail, the wind, the stars, and patience are never luxuries.', ''],
  ['The neighbours are not, and never were, afraid of the bees.', ''],
  ["You don't know what a storm is like, but your sailors do.", ''],
  ["And the ones who say they don't make mistakes, they go home.", ''],
  ['If you want to be rich marry your best friend.', ''],
  [
    'I know why my customers, the older ones especially, kept the receipts.',
    'Why my customers, the older ones especially, kept the receipts',
  ],
  ["Sugar isn't the problem, the problem is that it's in everything.", "Sugar isn't the problem"],
  // It belongs to a question, or waits for an answer.
  ['Do you know how to price a boat? Yeah, I do.', 'Do you know how to price a boat?'],
  ['We did that. Why do night trains lose money?', ''],
  ['What do you mean? Well.', ''],
  // It is business of the show, or broken off.
  ['Please subscribe to the podcast about old boats.', ''],
  ['The best boats are the ones that...', ''],
  ["Don't get me wrong.", ''],
  ['', ''],
])('nothing rather than nonsense: %s', (text, title) => {
  // The empty row skips saidWords and hands over a list without words, which must give an empty
  // string and not undefined.
  expect(writeTitle(text ? saidWords(text) : [])).toBe(title);
});

// Without marks, the sentence borders and the question mark in the title have to be worked out
// from what is left of the words and their times.
test('words that have lost their marks still make the same title', () => {
  // The question stands between two sentences on purpose of the rule for last questions: if the
  // bare words ran together into one sentence, that sentence would be the last, and a phrase
  // ending in a question mark would be dropped.
  const words = saidWords('Welcome back to the show. And why did you stop baking? Because small teams talk.');
  // Only the text is replaced, in copies, so both versions share the same times and the first
  // stays as it was.
  const bare = words.map((word) => ({ ...word, text: bareWord(word.text) }));
  // Comparing both titles with the same expected one also shows that they equal each other.
  expect([words, bare].map(writeTitle)).toEqual(Array(2).fill('Why did you stop baking?'));
});
