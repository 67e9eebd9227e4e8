import type { LayoutDoc } from '../../../shared/records/framing.ts';
import { actionTime } from '../../lib/framing/boxEdits.ts';
import type { Seen } from '../../lib/framing/facesInSight.ts';
import { editLayout } from '../../store/framing/editLayout.ts';
import { useReframe } from '../../store/previews/useReframe.ts';
import type { LayoutBoxesProps } from './layoutBoxesProps.ts';

/** An element rounds its time down. */
const JUST_AFTER_SEC = 0.001;

/** Changes who is framed from the playhead on, as one undo step. */
export function changeFromHere(
  { video, layoutKey, getPlayhead }: LayoutBoxesProps,
  label: string,
  change: (doc: LayoutDoc, t: number, width: number, height: number, seen: Seen) => LayoutDoc,
): void {
  const t = actionTime(getPlayhead());
  if (layoutKey) {
    const seen = useReframe.getState().byClip[layoutKey]?.timeline;
    editLayout(layoutKey, label, (doc) => change(doc, t, doc.sourceWidth, doc.sourceHeight, seen));
  }
  // Rounded up, the change begins after the playhead, and the press would seem to have done nothing.
  if (video?.paused && t > getPlayhead()) video.currentTime = t + JUST_AFTER_SEC;
}
