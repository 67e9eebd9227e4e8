type Tests = readonly (readonly [RegExp, string])[];

/** The first match holds: an iPhone also says "like Mac OS X", Android "Linux", Edge "Chrome", Chrome "Safari". */
const SYSTEMS: Tests = [
  [/iPhone|iPad|iOS/, 'iOS'],
  [/Mac OS X|Macintosh/, 'macOS'],
  [/Windows/, 'Windows'],
  [/Android/, 'Android'],
  [/Linux/, 'Linux'],
];

const APPS: Tests = [
  [/Tessary/, 'Tessary app'],
  [/Edg\//, 'Edge'],
  [/Chrome/, 'Chrome'],
  [/Firefox/, 'Firefox'],
  [/Safari/, 'Safari'],
];

export function deviceLabel(userAgent: string | null | undefined): string {
  if (!userAgent) return 'Unknown device';
  const first = (tests: Tests) => tests.find(([pattern]) => pattern.test(userAgent))?.[1];
  return `${first(APPS) ?? 'Browser'} · ${first(SYSTEMS) ?? 'Unknown OS'}`;
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** The session cookie without its signature: what the backend's list of sessions holds. */
export const bareSessionToken = (cookie: string): string => decoded(cookie).replace(/(?<=.)\.[^.]*$/s, '');

export function fmtDate(iso: string): string {
  const date = new Date(iso);
  if (Number.isNaN(date.getTime())) return '';
  return date.toLocaleDateString(undefined, { year: 'numeric', month: 'short', day: 'numeric' });
}
