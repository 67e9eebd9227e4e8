/*
 * Answers the page's account requests by handing them to the backend and the desktop sign-in.
 */
import { getLogger } from '../logging/logger.ts';
import type { RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

export const accountRequests = ({ backend, desktopAuth }: Pick<HostServices, 'backend' | 'desktopAuth'>) =>
  ({
    apiFetch: (_, url, request) => backend.apiFetch(url, request),
    async getSessionToken() {
      const credential = await backend.sessionCredential();
      // A missing credential is only logged; the empty answer still goes to the page, which has to
      // cope with it.
      if (!credential) getLogger('auth').warn('[LMX-AUTH-1003] no session token in cookie jar');
      return credential;
    },
    getDemoKey: () => process.env.DEMO_ACCESS_KEY ?? '',
    googleAuthStart: () => desktopAuth.beginDesktopAuth(),
    googleAuthCancel: () => desktopAuth.cancelDesktopAuth(),
  }) satisfies Partial<RequestHandlers>;
