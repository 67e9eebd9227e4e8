/** The environment variable that selects another backend; the page is told the same address. */
export const API_ORIGIN_VARIABLE = 'LUMVEX_API_ORIGIN';

/** Where the published app finds its service: a reserved name until there is one, so no credential can stray. */
export const SERVICE_ORIGIN = 'https://app.tessary.example';
const DEVELOPMENT_ORIGIN = 'http://localhost:3000';

const LOCAL_HOSTS = new Set(['localhost', '127.0.0.1']);

type Env = Record<string, string | undefined>;

const withoutSlash = (base: string) => base.replace(/\/+$/, '');

/** The one backend that the host talks to and the page names in its jobs; read anew at each use. */
export const backendBase = (isPackaged: boolean, env: Env = process.env): string =>
  withoutSlash(env[API_ORIGIN_VARIABLE]?.trim() || (isPackaged ? SERVICE_ORIGIN : DEVELOPMENT_ORIGIN));

/** The site with the update feed and the downloads. */
export const siteOrigin = (env: Env = process.env): string =>
  withoutSlash(env[API_ORIGIN_VARIABLE]?.trim() || SERVICE_ORIGIN);

/** May the page's requests and jobs go to this address? */
export function isAllowedApiUrl(url: unknown, isPackaged: boolean, env: Env = process.env): boolean {
  if (typeof url !== 'string' || !URL.canParse(url)) return false;
  const { protocol, origin, hostname } = new URL(url);
  if (protocol !== 'https:' && protocol !== 'http:') return false;
  const base = env[API_ORIGIN_VARIABLE]?.trim() || SERVICE_ORIGIN;
  if (URL.canParse(base) && new URL(base).origin === origin) return true;
  return !isPackaged && LOCAL_HOSTS.has(hostname);
}
