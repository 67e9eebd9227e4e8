import { hostExtras } from '../../../bridge/client.ts';

/** Changes whenever another file takes this one's place; null when it can't be told. */
export async function fileVersionOf(path: string): Promise<string | null> {
  try {
    return await hostExtras().fileVersion(path);
  } catch {
    return null;
  }
}
