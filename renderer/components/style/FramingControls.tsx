/*
 * Holds the settings of the automatic framing, each bound directly to its own value and setter in
 * the editor store. Tracking mode and people count are plain choices from fixed option lists. Slow
 * zoom has a further condition: it gives way when the selected clip has zooms of its own.
 */
import { PEOPLE_COUNT_OPTIONS, TRACKING_MODE_OPTIONS } from '../../lib/jobs/framingOptions.ts';
import { zoomsOn } from '../../lib/zooms/zoomList.ts';
import { selectedClip } from '../../store/editor/queue.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { Group } from '../controls/Group.tsx';
import { Row } from '../controls/Row.tsx';
import { Segmented } from '../controls/Segmented.tsx';
import { Toggle } from '../controls/Toggle.tsx';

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

/** Only clips whose speaker is followed have it. */
export function SlowZoomControl() {
  // The stored setting is left untouched while the clip's own zooms block it. The toggle then
  // merely shows off, and a stored true shows as on again once those zooms are gone.
  const slowZoom = useEditor((state) => state.slowZoom);
  const setSlowZoom = useEditor((state) => state.setSlowZoom);
  // Only edit mode looks at the selected clip; with none selected, an empty object is tested
  // instead. The selector yields a boolean, so other changes to the clip don't re-render this
  // control.
  const hasZooms = useEditor((state) => state.mode === 'edit' && zoomsOn(selectedClip(state) ?? {}));
  // Used twice: as the toggle's refusal and, in place of the usual explanation, as the row's
  // title.
  const refusal = hasZooms ? 'This clip has zooms of its own instead' : null;
  return (
    <Row
      label="Slow zoom"
      title={
        refusal ??
        'The shot drifts slowly closer to whoever is speaking, then starts over from wide each time the speaker changes.'
      }
    >
      <Toggle
        label="Slow zoom"
        on={slowZoom && !hasZooms}
        refusal={refusal}
        onClick={() => setSlowZoom(!slowZoom)}
      />
    </Row>
  );
}
