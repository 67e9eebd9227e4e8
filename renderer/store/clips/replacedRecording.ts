import { lumvex } from '../../../bridge/client.ts';
import type { ClipsFields } from './clipsState.ts';

/** Whether another video lies where the recording did. One that can't be read counts as the same. */
export const isRecordingReplaced = ({ sourcePath, hash }: Pick<ClipsFields, 'sourcePath' | 'hash'>) =>
  lumvex()
    .clipsHash(sourcePath ?? '')
    .then(
      (now) => now !== hash,
      () => false,
    );

/** Why nothing paid may start: clips and words would be those of the old recording. Null while it is the same. */
export const replacedRecording = async (state: ClipsFields): Promise<string | null> =>
  (await isRecordingReplaced(state))
    ? `“${state.sourceName}” was replaced by another video since it was opened. Drop it in again to find clips in the new one.`
    : null;
