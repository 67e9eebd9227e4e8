import type { TranscriptWord } from '../../shared/records/words.ts';
import { useClips } from '../store/clips/useClips.ts';
import { useEditor } from '../store/editor/useEditor.ts';
import { setMulticamHooks } from '../store/multicam/useMulticam.ts';

async function openInClips(path: string, words: TranscriptWord[]): Promise<string | null> {
  await useClips.getState().openSource(path, words);
  const { sourcePath, sourceError } = useClips.getState();
  if (sourcePath !== path) return sourceError ?? 'the episode could not be opened';
  useEditor.getState().setMode('clips');
  return null;
}

/** Connects the modes that pass work to each other, since none may import another. */
export const installHandOvers = (): void => setMulticamHooks({ openInClips });
