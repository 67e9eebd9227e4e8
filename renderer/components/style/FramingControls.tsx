import { PEOPLE_COUNT_OPTIONS, TRACKING_MODE_OPTIONS } from '../../lib/jobs/framingOptions.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { Group } from '../controls/Group.tsx';
import { Segmented } from '../controls/Segmented.tsx';

/** Whether the automatic framing holds one frame for each person or follows them. */
export function TrackingModeControl() {
  const trackingMode = useEditor((state) => state.trackingMode);
  const setTrackingMode = useEditor((state) => state.setTrackingMode);
  return (
    <Group label="Tracking" title="Applies to the exported video, and to the preview above">
      <Segmented
        fill
        label="Tracking"
        segments={TRACKING_MODE_OPTIONS}
        value={trackingMode}
        onPick={setTrackingMode}
      />
    </Group>
  );
}

/** The most people that the automatic framing shows. */
export function PeopleCountControl() {
  const peopleCount = useEditor((state) => state.peopleCount);
  const setPeopleCount = useEditor((state) => state.setPeopleCount);
  return (
    <Group
      label="People in this video"
      title="Never frames more people than this. Auto lets the engine decide. Changing it re-analyses the clip: roughly twice as slow as it used to be, and each change queues another pass that can't be cancelled."
    >
      <Segmented
        fill
        label="People in this video"
        segments={PEOPLE_COUNT_OPTIONS}
        value={peopleCount}
        onPick={setPeopleCount}
      />
    </Group>
  );
}
