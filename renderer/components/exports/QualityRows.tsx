/*
 * Three rows of choices for resolution, quality and frame rate. They read from the editor store
 * and write straight back to it, so a pick needs no confirmation.
 */
import type { Resolution } from '../../../shared/records/renderJob.ts';
import {
  BITRATE_OPTIONS,
  cappedResolution,
  FPS_OPTIONS,
  TOP_RESOLUTION,
  visibleResolutionOptions,
} from '../../lib/jobs/exportOptions.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { Group } from '../controls/Group.tsx';
import { Segmented, type SegmentedProps } from '../controls/Segmented.tsx';

/**
 * The label goes to the group and, through the spread, to the segmented control as well.
 */
const Choice = <Key extends string>(props: SegmentedProps<Key>) => (
  <Group label={props.label}>
    <Segmented fill {...props} />
  </Group>
);

/** `max` only changes what is shown: a higher resolution stays stored for the other modes. */
export function QualityRows({ max = TOP_RESOLUTION }: { max?: Resolution }) {
  // One selector for each value, so other changes in the editor store don't redraw the rows by
  // themselves. The setters are read without a subscription.
  const resolution = useEditor((state) => state.resolution);
  const bitrate = useEditor((state) => state.bitrate);
  const fps = useEditor((state) => state.fps);
  const { setResolution, setBitrate, setFps } = useEditor.getState();
  return (
    <>
      <Choice
        label="Resolution"
        segments={visibleResolutionOptions(max)}
        value={cappedResolution(resolution, max)}
        onPick={setResolution}
      />
      <Choice label="Quality" segments={BITRATE_OPTIONS} value={bitrate} onPick={setBitrate} />
      <Choice label="Frame rate" segments={FPS_OPTIONS} value={fps} onPick={setFps} />
    </>
  );
}
