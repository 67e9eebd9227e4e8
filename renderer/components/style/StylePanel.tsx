import type { ReactNode } from 'react';
import { useEditor } from '../../store/editor/useEditor.ts';
import { Group } from '../controls/Group.tsx';
import { Row } from '../controls/Row.tsx';
import { Toggle } from '../controls/Toggle.tsx';
import { PeopleCountControl, SlowZoomControl, TrackingModeControl } from './FramingControls.tsx';
import { MusicControls } from './MusicControls.tsx';
import { PictureLookControls } from './PictureLookControls.tsx';
import styles from './StylePanel.module.css';
import { StylesGroup } from './StylesGroup.tsx';

/** The column of a right-hand panel: groups one below the other, with `<hr />` between sections. */
export const Panel = ({ children }: { children: ReactNode }) => (
  <div className={styles.panel}>{children}</div>
);

/** What shapes every export of the mode: framing, picture look, music and the style of the text. */
export function StylePanel({ music = <MusicControls /> }: { music?: ReactNode }) {
  const speakerTracking = useEditor((state) => state.speakerTracking);
  const { setSpeakerTracking } = useEditor.getState();
  return (
    <Panel>
      <Group label="Video">
        <div>
          <Row label="Follow the speaker">
            <Toggle
              label="Follow the speaker"
              on={speakerTracking}
              onClick={() => setSpeakerTracking(!speakerTracking)}
            />
          </Row>
          <p className={styles.note}>Frames the 9:16 clip on whoever is talking.</p>
        </div>
      </Group>
      {speakerTracking && (
        <>
          <TrackingModeControl />
          <PeopleCountControl />
          <SlowZoomControl />
        </>
      )}
      <PictureLookControls />
      {music}
      <hr />
      <StylesGroup />
    </Panel>
  );
}
