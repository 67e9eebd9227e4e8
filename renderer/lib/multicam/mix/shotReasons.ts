/** Why a shot is on its camera: a short label, and the note behind it. */
const REASONS: Readonly<Record<string, { label: string; note: string }>> = {
  auto: { label: 'Speaking', note: 'on whoever is speaking' },
  crosstalk: { label: 'Both talking', note: 'more than one person talking at once' },
  fallback: { label: 'Nobody talking', note: 'nobody speaking — the wide shot holds it' },
  breather: { label: 'Breather', note: 'a pause, to stop one angle running too long' },
  reaction: { label: 'Reaction', note: 'cutting away to somebody listening' },
  manual: { label: 'Your cut', note: 'a switch you made yourself' },
};

/** A reason that this version doesn't know reads as the automatic one. */
export const reasonText = (reason: string) => REASONS[Object.hasOwn(REASONS, reason) ? reason : 'auto']!;
