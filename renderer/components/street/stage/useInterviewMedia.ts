import { useCallback, useEffect, useRef, useState } from 'react';
import { without } from '../../../../shared/general/without.ts';
import { type OpenedMedia, openStageMedia, type StageMedia } from '../../../lib/media/stageMedia.ts';
import { streetPlayback } from '../../../store/street/streetPlayback.ts';
import { useStreet } from '../../../store/street/useStreet.ts';

/** What the stage plays of each interview. Each is opened by itself, so a missing file blanks only its own. */
export function useInterviewMedia(shownId: string | null) {
  const sources = useStreet((state) => state.sources);
  const opened = useRef(new Map<string, OpenedMedia>()).current;
  const [media, setMedia] = useState<Readonly<Record<string, StageMedia>>>({});

  useEffect(() => {
    for (const [id, file] of opened) {
      if (sources.some((source) => source.id === id)) continue;
      file.close();
      opened.delete(id);
      setMedia((all) => without(all, [id]));
    }
    for (const source of sources.filter(({ id }) => !opened.has(id))) {
      const file = openStageMedia(source, (one) => setMedia((all) => ({ ...all, [source.id]: one })));
      opened.set(source.id, file);
      // Its poster and filmstrip must not wait until the playhead gets to it.
      file.plays();
    }
  }, [sources, opened]);
  useEffect(
    () => () => {
      for (const file of opened.values()) file.close();
      opened.clear();
    },
    [opened],
  );
  // A file that was missing is looked for again when the playhead comes to it, and when play is pressed on it.
  useEffect(() => {
    const retry = () => opened.get(shownId ?? '')?.retry();
    retry();
    return streetPlayback.subscribePlaying(retry);
  }, [shownId, opened]);

  const cantPlay = useCallback(() => opened.get(shownId ?? '')?.cantPlay(), [shownId, opened]);
  const waitFor = useCallback(
    (sourceId: string, sourceSec: number) => opened.get(sourceId)?.waitFor(sourceSec),
    [opened],
  );
  return { media, cantPlay, waitFor };
}
