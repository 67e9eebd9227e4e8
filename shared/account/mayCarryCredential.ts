const LOOPBACK = new Set(['localhost', '127.0.0.1']);

/** Whether a credential may travel to this address: encrypted, or not leaving the machine. */
export function mayCarryCredential(base: string): boolean {
  if (!URL.canParse(base)) return false;
  const { protocol, hostname } = new URL(base);
  return protocol === 'https:' || (protocol === 'http:' && LOOPBACK.has(hostname));
}
