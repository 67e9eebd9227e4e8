/**
 * Tests a failed run's stage first, then its message and mode, and falls back to LMX-ENGINE-3003.
 */
type ErrorCode = string;

/** The code that a failed run shows; the first match wins. */
export function engineErrorCode(stage: string, message: string, mode?: string): ErrorCode {
  if (stage === 'spawn') return 'LMX-ENGINE-3001';
  if (stage === 'recut') return 'LMX-MC-6104';
  if (stage === 'quote') return 'LMX-MC-6105';
  // Tested before the street cases, so an engine that crashes in street mode still gets 3002.
  if (/exited with (code|signal)/i.test(message)) return 'LMX-ENGINE-3002';
  if (stage === 'assemble' || mode === 'street') {
    if (message.includes('street: nothing to assemble')) return 'LMX-STREET-7001';
    return message.includes('has no readable') ? 'LMX-STREET-7003' : 'LMX-STREET-7004';
  }
  return 'LMX-ENGINE-3003';
}
