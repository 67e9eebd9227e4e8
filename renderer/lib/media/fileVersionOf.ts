import { hostExtras } from '../../../bridge/client.ts';

const known = new Map<string, string>();

/** Tells that another file has come under a path; the event is named after it. */
export const replacedFiles = new EventTarget();

/** Changes whenever another file takes this one's place; null when it can't be told. */
export async function fileVersionOf(path: string): Promise<string | null> {
  try {
    const version = await hostExtras().fileVersion(path);
    const before = known.get(path);
    if (version !== null) known.set(path, version);
    if (version !== null && before !== undefined && before !== version)
      replacedFiles.dispatchEvent(new Event(path));
    return version;
  } catch {
    return null;
  }
}
