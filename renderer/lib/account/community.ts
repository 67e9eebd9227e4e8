import { lumvex } from '../../../bridge/client.ts';
import { backendOrigin } from '../api/request.ts';

/** The community page sends on to wherever the community meets at the time. */
export const openDiscord = (): void => void lumvex().openExternal(`${backendOrigin()}/community`);
