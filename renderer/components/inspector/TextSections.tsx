/*
 * Supplies the font, colour, stroke and background sections that captions and titles share. Each
 * section takes the name of its element, reads that part of the editor store, and passes changes
 * to store actions along with the same name. The colour section differs from the others in that
 * its selected channel is one value for both elements: the chips set it in the store.
 */
import { SIZE_MAX, SIZE_MIN, STROKE_WIDTH_MAX } from '../../../shared/looks/lookKeys.ts';
import { roundTo } from '../../../shared/looks/round.ts';
import { type ColourChannel, channelHex, TITLE_CHANNELS } from '../../lib/looks/colourChannels.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { Chip } from '../controls/Chips.tsx';
import { Group } from '../controls/Group.tsx';
import { Row } from '../controls/Row.tsx';
import { Slider } from '../controls/Slider.tsx';
import { Toggle } from '../controls/Toggle.tsx';
import { ColorPicker } from '../pickers/ColorPicker.tsx';
import { FontPicker } from '../pickers/FontMenu.tsx';
import styles from './Inspector.module.css';

/** The overlays that have a text look. */
export interface TextElementProps {
  /**
   * These names are also keys of the editor's state, which is why state[el] works throughout.
   */
  el: 'caption' | 'title';
}

/**
 * The slider's value is rounded to a whole number before it is stored: 41.6 becomes 42. The row
 * always reads "Size", while the label passed in names the slider itself.
 */
export function SizeRow({ el, label }: TextElementProps & { label: string }) {
  const size = useEditor((state) => state[el].size);
  return (
    <Row label="Size">
      <Slider
        label={label}
        min={SIZE_MIN}
        max={SIZE_MAX}
        value={size}
        onChange={(value) => useEditor.getState().setSize(el, Math.round(value))}
      />
    </Row>
  );
}

export const FontSection = ({ el }: TextElementProps) => (
  <Group label="Font">
    <FontPicker el={el} />
    <SizeRow el={el} label="Text size" />
  </Group>
);

/**
 * The type demands a label for each channel, so a new channel fails to compile until it is named
 * here. The order matters too: captions show their chips in the order of these keys.
 */
const CHANNEL_LABELS: Readonly<Record<ColourChannel, string>> = {
  text: 'Text',
  highlight: 'Highlight',
  stroke: 'Stroke',
  bg: 'Background',
  karaokeBg: 'Marker',
  emphasis: 'Emphasis',
  accent: 'Accent',
  shadowCol: 'Shadow',
};

/**
 * The chips hold no selection themselves; the parent gives the channels, the selected one and what
 * a pick does.
 */
interface ChannelChipsProps extends TextElementProps {
  channels: readonly ColourChannel[];
  selected: ColourChannel | null;
  onPick(channel: ColourChannel): void;
}

export function ChannelChips({ el, channels, selected, onPick }: ChannelChipsProps) {
  // The whole look is read, because the colour of each dot is worked out from it and must follow
  // any change.
  const look = useEditor((state) => state[el]);
  return (
    <div className={styles.channels}>
      {channels.map((channel) => (
        <Chip key={channel} pressed={channel === selected} onClick={() => onPick(channel)}>
          <i className={styles.dot} style={{ background: channelHex(look, channel) }} />
          {CHANNEL_LABELS[channel]}
        </Chip>
      ))}
    </div>
  );
}

export function ColourSection({ el }: TextElementProps) {
  // With null, or a channel that isn't in this element's list, no chip is pressed.
  const selected = useEditor((state) => state.selectedChannel);
  // Captions offer every labelled channel, titles only their own list. Object.keys returns plain
  // strings, hence the cast.
  const channels = el === 'title' ? TITLE_CHANNELS : (Object.keys(CHANNEL_LABELS) as ColourChannel[]);
  return (
    <Group label="Colour">
      <ChannelChips
        el={el}
        channels={channels}
        selected={selected}
        onPick={useEditor.getState().selectChannel}
      />
      <ColorPicker el={el} />
    </Group>
  );
}

/**
 * The width slider is removed while the stroke is off. Its value lives in the store and not in the
 * slider, so removing the slider doesn't lose it by itself.
 */
export function StrokeAndBox({ el }: TextElementProps) {
  const { strokeOn, strokeWidth, bgOn, bgOpacity } = useEditor((state) => state[el]);
  const { toggleFeature, setStrokeWidth, setBgOpacity } = useEditor.getState();
  return (
    <>
      <Group
        label="Stroke"
        action={<Toggle label="Stroke outline" on={strokeOn} onClick={() => toggleFeature(el, 'strokeOn')} />}
      >
        {strokeOn && (
          <Row label="Width">
            <Slider
              label="Stroke width"
              min={0}
              max={STROKE_WIDTH_MAX}
              value={strokeWidth}
              onChange={(width) => setStrokeWidth(el, roundTo(1, width))}
            />
          </Row>
        )}
      </Group>
      <Group
        label="Background"
        action={<Toggle label="Background box" on={bgOn} onClick={() => toggleFeature(el, 'bgOn')} />}
      >
        {/* Hidden, not removed: a drag to zero switches the box off, and must go on to switch it on again. */}
        <div hidden={!bgOn}>
          <Row label="Opacity">
            <Slider
              label="Background opacity"
              min={0}
              max={1}
              value={bgOpacity}
              onChange={(opacity) => setBgOpacity(el, roundTo(2, opacity))}
            />
          </Row>
        </div>
      </Group>
    </>
  );
}
