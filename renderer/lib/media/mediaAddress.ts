import { hostConfig } from '../../../bridge/client.ts';

const SCHEME = 'lumvex-media:///';

/** The address from which a player or picture loads what the host handed out as a "lumvex-media:" one. */
export const mediaAddress = (url: string): string =>
  url.startsWith(SCHEME) ? hostConfig().mediaBase + url.slice(SCHEME.length) : url;
