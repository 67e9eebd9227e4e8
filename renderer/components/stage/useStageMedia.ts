/*
 * Opens the media of the clip on the stage and returns what it has to play, together with three
 * callbacks for the player. One effect keeps the opened handle in a ref and closes it when the
 * clip changes; a second asks the same handle to retry when the selection count changes.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { NO_MEDIA, type OpenedMedia, openStageMedia, type StageMedia } from '../../lib/media/stageMedia.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';

type StagedFile = Pick<QueueClip, 'id' | 'path' | 'durationSec' | 'sourceDurationSec'>;

/** What the stage plays of a clip; the player tells with `plays` or `cantPlay` how it fares. */
export function useStageMedia(
  clip: StagedFile | null,
  selections: number,
): StageMedia & Pick<OpenedMedia, 'plays' | 'cantPlay' | 'waitFor'> {
  // The id is kept beside the media so that a change of clip never shows the previous clip's
  // media: until the new handle reports, the ids differ and NO_MEDIA is returned.
  const [shown, setShown] = useState<{ id: string; media: StageMedia } | null>(null);
  const opened = useRef<OpenedMedia | null>(null);
  const { id, path } = clip ?? {};
  const durationSec = clip?.sourceDurationSec ?? clip?.durationSec;
  useEffect(() => {
    if (id === undefined || path === undefined || durationSec === undefined) return;
    opened.current = openStageMedia({ path, durationSec }, (media) => setShown({ id, media }));
    return opened.current.close;
  }, [id, path, durationSec]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the clip was selected once more.
  useEffect(() => opened.current?.retry(), [selections]);
  const cantPlay = useCallback(() => opened.current?.cantPlay(), []);
  const plays = useCallback(() => opened.current?.plays(), []);
  const waitFor = useCallback((sourceSec: number) => opened.current?.waitFor(sourceSec), []);
  return { ...(shown && shown.id === id ? shown.media : NO_MEDIA), plays, cantPlay, waitFor };
}
