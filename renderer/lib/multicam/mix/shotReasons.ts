/** Why a shot is on its camera. */
const REASON_LABEL = {
  auto: 'Speaking',
  crosstalk: 'Both talking',
  fallback: 'Nobody talking',
  breather: 'Breather',
  reaction: 'Reaction',
  manual: 'Your cut',
};
type Reason = keyof typeof REASON_LABEL;

const REASON_NOTE: Readonly<Record<Reason, string>> = {
  auto: 'on whoever is speaking',
  crosstalk: 'more than one person talking at once',
  fallback: 'nobody speaking — the wide shot holds it',
  breather: 'a pause, to stop one angle running too long',
  reaction: 'cutting away to somebody listening',
  manual: 'a switch you made yourself',
};

/** A reason that this version doesn't know reads as the automatic one. */
export function reasonText(reason: string): { label: string; note: string } {
  const known = Object.hasOwn(REASON_LABEL, reason) ? (reason as Reason) : 'auto';
  return { label: REASON_LABEL[known], note: REASON_NOTE[known] };
}
