/*
 * Offers the caption controls for animation, emoji and karaoke highlight, and joins them with the
 * style templates and saved presets in one short form. The animation and emoji pickers hold no
 * state: they show the value passed in and report a choice through their callback. The karaoke
 * toggle instead reads and changes the editor store itself, so it can be placed without props.
 */
import { ANIM_LABELS, animChoices } from '../../../shared/caption/animPose.ts';
import type { CaptionAnim } from '../../../shared/records/looks.ts';
import { keepOverlayFocus } from '../../lib/stage/stageInput.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { Chip, Chips } from '../controls/Chips.tsx';
import { Row } from '../controls/Row.tsx';
import { Segmented } from '../controls/Segmented.tsx';
import { Toggle } from '../controls/Toggle.tsx';
import { TemplateGrid } from './cards/LookGrids.tsx';
import styles from './StylePanel.module.css';

/**
 * The current value is also handed to animChoices, so the choices offered can depend on what is
 * already set. Label and tooltip of each come from ANIM_LABELS under the same key.
 */
export const AnimPicker = ({
  value = 'none',
  onChange,
}: {
  value?: CaptionAnim;
  onChange(anim: CaptionAnim): void;
}) => (
  <div className={styles.dense}>
    <Segmented
      fill
      label="Animation"
      segments={animChoices(value).map((key) => ({
        key,
        label: ANIM_LABELS[key].label,
        hint: ANIM_LABELS[key].tooltip,
      }))}
      value={value}
      onPick={onChange}
      onMouseDown={keepOverlayFocus}
    />
  </div>
);

const EMOJI_CHOICES = [
  { key: 'off', label: 'Emoji off', hint: 'Turn off auto-emoji' },
  { key: 'on', label: 'Emoji on 🔥', hint: 'Turn on auto-emoji' },
] as const;

/**
 * The segments work with the string keys while callers work with a boolean. An undefined setting
 * shows as off, and picking 'on' reports true.
 */
export const EmojiChoice = ({ on, onChange }: { on: boolean | undefined; onChange(on: boolean): void }) => (
  <Segmented
    fill
    label="Auto-emoji"
    segments={EMOJI_CHOICES}
    value={on ? 'on' : 'off'}
    onPick={(key) => onChange(key === 'on')}
    onMouseDown={keepOverlayFocus}
  />
);

export function KaraokeToggle() {
  const karaoke = useEditor((state) => state.caption.karaoke);
  return (
    <Toggle
      label="Karaoke highlight"
      on={karaoke}
      onClick={() => useEditor.getState().toggleFeature('caption', 'karaoke')}
      onMouseDown={keepOverlayFocus}
    />
  );
}

/** The short form of the caption's styling, for the panels of Clips and Street. */
export function ClipsCaptionStyle() {
  // A preset's name is both its React key and the argument that applies it, so names have to be
  // unique within this list.
  const presets = useEditor((state) => state.customPresets);
  const anim = useEditor((state) => state.caption.anim);
  const emojiOn = useEditor((state) => state.caption.emojiOn);
  const { applyCustomPreset, setAnim, setEmojiOn } = useEditor.getState();
  return (
    <>
      <TemplateGrid />
      {presets.length > 0 && (
        <Chips>
          {presets.map(({ name }) => (
            <Chip key={name} aria-label={`Use the "${name}" style`} onClick={() => applyCustomPreset(name)}>
              <span className={styles.cutShort}>{name}</span>
            </Chip>
          ))}
        </Chips>
      )}
      <Row label="Karaoke highlight">
        <KaraokeToggle />
      </Row>
      <AnimPicker value={anim} onChange={setAnim} />
      <EmojiChoice on={emojiOn} onChange={setEmojiOn} />
    </>
  );
}
