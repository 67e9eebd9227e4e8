import { isAuto } from '../../../../shared/framing/layoutDoc.ts';
import { actionTime, pinnedSegment } from '../../../lib/framing/boxEdits.ts';
import { keyframeIndexNear, neighborKeyframeTime } from '../../../lib/framing/keyframes.ts';
import { segmentIndexAt } from '../../../lib/framing/segments.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { framedPlayhead, seekClips } from '../../../store/clips/clipsPlayback.ts';
import { framedSec, selectedFramingKey } from '../../../store/clips/selectors.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { editLayout } from '../../../store/framing/editLayout.ts';
import { useLayoutDoc } from '../../../store/framing/useLayoutDoc.ts';
import { Button } from '../../controls/Button.tsx';
import { IconChevronLeft, IconChevronRight, IconPin } from '../../controls/Icons.tsx';
import styles from './ClipsDock.module.css';

/** Pins the framing at the playhead, and goes from pin to pin. */
export function ClipsKeyframeControls() {
  const key = useClips(selectedFramingKey);
  const playhead = useClips(framedSec);
  const doc = useLayoutDoc(({ byClip }) => byClip[key ?? '']?.doc);
  const index = doc ? segmentIndexAt(doc, playhead) : -1;
  const segment = doc?.segments[index];
  if (!key || !segment) return null;
  const byHand = segment.regions.filter((region) => !isAuto(region));
  const isPinned =
    byHand.length > 0 && byHand.every((region) => keyframeIndexNear(region, actionTime(playhead)) >= 0);

  const pin = () =>
    editLayout(key, UNDO_LABEL.framingPinAdd, (now) =>
      pinnedSegment(now, index, actionTime(framedPlayhead())),
    );

  const goToPin = (direction: -1 | 1) => {
    const times = byHand.flatMap(({ keyframes }) => keyframes.map(({ t }) => t));
    const sec = neighborKeyframeTime(times, playhead, direction);
    if (sec !== null) seekClips(sec);
  };

  return (
    <div className={styles.pins}>
      <Button
        look="link"
        aria-pressed={isPinned}
        title="Fix the framing at this moment. The framing moves smoothly between pins"
        onClick={pin}
      >
        <IconPin size={12} /> Pin framing here
      </Button>
      <Button
        look="icon"
        data-steps
        aria-label="Previous framing pin"
        title="Go to the previous framing pin"
        onClick={() => goToPin(-1)}
      >
        <IconChevronLeft size={12} />
      </Button>
      <Button
        look="icon"
        data-steps
        aria-label="Next framing pin"
        title="Go to the next framing pin"
        onClick={() => goToPin(1)}
      >
        <IconChevronRight size={12} />
      </Button>
    </div>
  );
}
