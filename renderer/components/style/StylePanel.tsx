import { useEditor } from '../../store/editor/useEditor.ts';
import { Row } from '../controls/Row.tsx';
import { Toggle } from '../controls/Toggle.tsx';
import { PeopleCountControl, TrackingModeControl } from './FramingControls.tsx';
import { PictureLookControls } from './PictureLookControls.tsx';
import styles from './StylePanel.module.css';

/** What shapes every export of the mode: the framing and the look of the picture. */
export function StylePanel() {
  const speakerTracking = useEditor((state) => state.speakerTracking);
  const { setSpeakerTracking } = useEditor.getState();
  return (
    <div className={styles.panel}>
      <div className={styles.follow}>
        <Row label="Follow the speaker">
          <Toggle
            label="Follow the speaker"
            on={speakerTracking}
            onClick={() => setSpeakerTracking(!speakerTracking)}
          />
        </Row>
        <p>Frames the 9:16 clip on whoever is talking.</p>
      </div>
      {speakerTracking && (
        <>
          <TrackingModeControl />
          <PeopleCountControl />
        </>
      )}
      <hr />
      <PictureLookControls />
    </div>
  );
}
