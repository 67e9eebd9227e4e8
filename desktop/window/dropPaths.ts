import type { DebugSession } from '../browser/debugPipe.ts';
import { HOOKS } from './pageScript.ts';

/** The paths of the files that a drop holds, in their order; empty texts for those without one. */
export async function dropPaths(session: DebugSession, id: number, count: number): Promise<string[]> {
  const { result } = await session.send('Runtime.evaluate', { expression: `${HOOKS}.droppedFiles(${id})` });
  if (!result.objectId) return [];
  const { result: entries } = await session.send('Runtime.getProperties', {
    objectId: result.objectId,
    ownProperties: true,
  });
  const paths = Array.from({ length: count }, async (_, index) => {
    const objectId = entries.find(({ name }) => name === String(index))?.value?.objectId;
    if (!objectId) return '';
    return session.send('DOM.getFileInfo', { objectId }).then(
      ({ path }) => path,
      () => '',
    );
  });
  return Promise.all(paths);
}
