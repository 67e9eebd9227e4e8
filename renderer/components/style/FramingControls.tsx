import { useEditor } from '../../store/useEditor.ts';
import { Group } from '../controls/Group.tsx';
import { Segmented } from '../controls/Segmented.tsx';

export const TRACKING_MODE_OPTIONS = [
  {
    key: 'lock',
    label: 'Lock on',
    hint: 'Picks one frame for each person and holds it. Best for seated interviews.',
  },
  { key: 'follow', label: 'Follow', hint: 'The frame follows each person as they move.' },
] as const;

const caps = (people: string): string => `Caps and merges detected faces down to ${people}.`;

export const PEOPLE_COUNT_OPTIONS = [
  { key: 'auto', label: 'Auto', hint: 'Detects how many people are in the video automatically.' },
  { key: 1, label: '1', hint: caps('one person') },
  { key: 2, label: '2', hint: caps('two people') },
  { key: 3, label: '3', hint: caps('three people') },
  { key: 4, label: '4', hint: caps('four people') },
] as const;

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
