import { useEffect } from 'react';
import { previewRequest } from '../../lib/queue/previewRequests.ts';
import { useAuth } from '../../store/account/useAuth.ts';
import { usePreview } from '../../store/previews/usePreview.ts';

type ShownClip = Parameters<typeof previewRequest>[0];

/** Has the clip on stage heard: its words are read, cut and captioned. */
export function useCaptionPreview(clip: ShownClip, selections: number): void {
  const canUseAi = useAuth((state) => state.canUseAi);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other changes of the clip leave what is said in it; a verified address and another selection let a refused clip try again.
  useEffect(() => {
    const request = previewRequest(clip, true);
    if (!request || request.durationSec <= 0) return;
    const { clipId, path, durationSec, language, trim } = request;
    void usePreview.getState().generate(clipId, path, durationSec, language, trim);
  }, [clip?.id, clip?.path, clip?.durationSec, canUseAi, selections]);
}
