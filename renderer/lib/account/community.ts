import { lumvex } from '../../../bridge/client.ts';
import { backendOrigin } from '../api/request.ts';

/** The community page redirects to the community's current chat server. */
export const openDiscord = (): void => void lumvex().openExternal(`${backendOrigin()}/community`);
