/** What the user calls this machine. */
export function deviceNoun(userAgent: string): 'Mac' | 'PC' | 'computer' {
  if (/Macintosh|Mac OS X/i.test(userAgent)) return 'Mac';
  return /Windows/i.test(userAgent) ? 'PC' : 'computer';
}

export const currentDeviceNoun = () => deviceNoun(globalThis.navigator?.userAgent ?? '');
