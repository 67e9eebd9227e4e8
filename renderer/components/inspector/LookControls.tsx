/*
 * Builds the advanced look rows that captions and titles share. LookControls reads the look of one
 * element from the editor store and hands it down with a setter bound to that element; each row
 * shows the stored value or a default, and sends back a patch with the fields it changes. Since
 * undefined clears a field, some rows write it for their default choice and others store that
 * choice by name. The small helpers at the top pair a segmented choice or a stepper with its
 * label.
 */
import type { ReactNode } from 'react';
import { TEXT_FIELDS } from '../../../shared/looks/textLookFields.ts';
import type { TextLook } from '../../../shared/records/looks.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { Chip } from '../controls/Chips.tsx';
import { Group } from '../controls/Group.tsx';
import { Row } from '../controls/Row.tsx';
import { Segmented, type SegmentedProps } from '../controls/Segmented.tsx';
import { FontMenu } from '../pickers/FontMenu.tsx';
import { EmojiChoice } from '../style/CaptionControls.tsx';
import { SpokenWordRow, WordsPerCaptionRow } from './CaptionLookRows.tsx';
import styles from './Inspector.module.css';
import { RangeStepper, type RangeStepperProps } from './RangeStepper.tsx';
import type { TextElementProps } from './TextSections.tsx';

const BLENDS = [
  { key: 'none', label: 'None', hint: 'Solid text.' },
  { key: 'difference', label: 'Negative', hint: 'The letters invert the video behind them.' },
] as const;

const ALIGNMENTS = [
  { key: 'left', label: 'Left', hint: 'Align left' },
  { key: 'center', label: 'Centre', hint: 'Align centre' },
  { key: 'right', label: 'Right', hint: 'Align right' },
] as const;

const BACKGROUNDS = [
  { key: 'block', label: 'Block', hint: 'One box behind all the text' },
  { key: 'line', label: 'Bubbles', hint: 'Each line in its own rounded bubble, like a message thread' },
] as const;

const SHADOWS = [
  { key: 'soft', label: 'Soft', hint: 'Soft shadow' },
  { key: 'hard', label: 'Hard', hint: 'Hard shadow' },
  { key: 'none', label: 'None', hint: 'No shadow' },
] as const;

const CASES = [
  { key: 'none', label: 'Auto', hint: 'Use the words as written' },
  { key: 'upper', label: 'UPPER', hint: 'Force UPPERCASE' },
  { key: 'lower', label: 'lower', hint: 'Force lowercase' },
] as const;

/**
 * The keys are plain strings here, so rows built on this turn a boolean into 'on' or 'off' for the
 * value and compare with 'on' when picked.
 */
const offOn = (offHint: string, onHint: string) => [
  { key: 'off', label: 'Off', hint: offHint },
  { key: 'on', label: 'On', hint: onHint },
];

/**
 * Always two decimals: withUnit('em') shows 0.85 as "0.85em", and withUnit('×') shows 1.5 as
 * "1.50×".
 */
const withUnit = (unit: string) => (value: number) => value.toFixed(2) + unit;

type ChoiceRowProps<Key> = SegmentedProps<Key> & { title?: string; children?: ReactNode };

/**
 * The label serves twice, as the group's heading and as a prop of the segmented control. Children
 * go below the choice, for settings that depend on it.
 */
const ChoiceRow = <Key extends string>({ title, children, ...choice }: ChoiceRowProps<Key>) => (
  <Group label={choice.label} title={title}>
    <Segmented fill {...choice} />
    {children}
  </Group>
);

/**
 * The label names both the row and the stepper inside it.
 */
const StepperRow = (stepper: RangeStepperProps) => (
  <Row label={stepper.label}>
    <RangeStepper {...stepper} />
  </Row>
);

interface LookRowProps extends TextElementProps {
  look: TextLook;
  /** An undefined value clears its field. */
  set(patch: Partial<TextLook>, mode?: ProjectMode): void;
}

function EmphasisRow({ el, look, set }: LookRowProps) {
  // The two defaults stand for fields that were never set: no underline, and the same size as the
  // other words. They are only shown, and nothing is stored until the control is used.
  const { emphasisOn, emphasisFont, emphasisFontFamily, emphasisUnderline = false, emphasisScale = 1 } = look;
  // A preset font and a custom one exclude each other, so the custom family and file are cleared
  // along with it. Called without a font, it clears all three fields, and the emphasised word
  // inherits the element's font again.
  const setPreset = (font?: TextLook['font']) =>
    set({ emphasisFont: font, emphasisFontFamily: undefined, emphasisFontFile: undefined });
  // Font, underline and size appear only while emphasis is on. Switching it off patches emphasisOn
  // alone, so this row leaves the other choices in place for the next time.
  return (
    <ChoiceRow
      label="Emphasised word"
      title="Sets apart one word per line — the longest, a number, or anything in CAPS"
      segments={offOn('No emphasised word', 'Emphasise one word per line')}
      value={emphasisOn ? 'on' : 'off'}
      onPick={(key) => set({ emphasisOn: key === 'on' })}
    >
      {emphasisOn && (
        <>
          <FontMenu
            place={{ el, field: 'emphasisFont' }}
            inherit={{
              label: `Same as ${el}`,
              selected: !emphasisFont && !emphasisFontFamily,
              // Wrapped, so that an argument passed by the menu can't be taken for a font.
              onSelect: () => setPreset(),
            }}
            onPreset={setPreset}
            onCustom={(family, file, mode) =>
              set({ emphasisFontFamily: family, emphasisFontFile: file }, mode)
            }
          />
          <div className={styles.pair}>
            <Chip pressed={emphasisUnderline} onClick={() => set({ emphasisUnderline: !emphasisUnderline })}>
              Underline
            </Chip>
            <RangeStepper
              label="Emphasised word size"
              range={TEXT_FIELDS.emphasisScale}
              value={emphasisScale}
              fmt={withUnit('× size')}
              onChange={(scale) => set({ emphasisScale: scale })}
            />
          </div>
        </>
      )}
    </ChoiceRow>
  );
}

/**
 * Picking Bubbles also switches the background on, as the style would have nothing to draw
 * otherwise. Picking Block only clears bgStyle and leaves bgOn as it is. Roundness and padding
 * show while the background is on, whichever style is chosen, and fall back to 0.85em and 0.22em
 * only when unset, so a stored 0 is kept.
 */
const BackgroundStyleRow = ({ look, set }: Omit<LookRowProps, 'el'>) => (
  <ChoiceRow
    label="Background style"
    segments={BACKGROUNDS}
    value={look.bgStyle ?? 'block'}
    onPick={(key) => set(key === 'line' ? { bgStyle: 'line', bgOn: true } : { bgStyle: undefined })}
  >
    {look.bgOn && (
      <>
        <StepperRow
          label="Roundness"
          range={TEXT_FIELDS.bgRadiusEm}
          value={look.bgRadiusEm ?? 0.85}
          fmt={withUnit('em')}
          onChange={(bgRadiusEm) => set({ bgRadiusEm })}
        />
        <StepperRow
          label="Padding"
          range={TEXT_FIELDS.bgPadEm}
          value={look.bgPadEm ?? 0.22}
          fmt={withUnit('em')}
          onChange={(bgPadEm) => set({ bgPadEm })}
        />
      </>
    )}
  </ChoiceRow>
);

/** The advanced rows of a caption's or title's look. */
export function LookControls({ el }: TextElementProps) {
  // The annotation narrows caption and title to the fields they share, so one set of rows can
  // serve both.
  const look: TextLook = useEditor((state) => state[el]);
  // The element is fixed here and the rest is passed through, so rows give a patch and, where a
  // custom font needs it, a project mode.
  const set: LookRowProps['set'] = (...change) => useEditor.getState().setLook(el, ...change);
  // An unset line height depends on the background style: 1.50× for bubbles, 1.15× otherwise, so
  // the shown value moves with the style until a height is chosen. Centre alignment, a tilt of 0
  // and a letter spacing of 0 are written as undefined, which clears the field. The tilt is
  // rounded only for display: 2.6 reads as 3° but is stored as 2.6.
  return (
    <>
      {el === 'caption' && <SpokenWordRow />}
      <ChoiceRow
        label="Video blend"
        segments={BLENDS}
        value={look.blend ?? 'none'}
        onPick={(blend) => set({ blend })}
      />
      <EmphasisRow el={el} look={look} set={set} />
      {el === 'caption' && <WordsPerCaptionRow />}
      <ChoiceRow
        label="Alignment"
        segments={ALIGNMENTS}
        value={look.align ?? 'center'}
        onPick={(align) => set({ align: align === 'center' ? undefined : align })}
      />
      <StepperRow
        label="Line height"
        range={TEXT_FIELDS.lineHeightEm}
        value={look.lineHeightEm ?? (look.bgStyle === 'line' ? 1.5 : 1.15)}
        fmt={withUnit('×')}
        onChange={(lineHeightEm) => set({ lineHeightEm })}
      />
      <BackgroundStyleRow look={look} set={set} />
      <ChoiceRow
        label="Shadow"
        segments={SHADOWS}
        value={look.shadow ?? 'soft'}
        onPick={(shadow) => set({ shadow })}
      />
      <div className={styles.stack}>
        <StepperRow
          label="Tilt"
          range={TEXT_FIELDS.tiltDeg}
          value={look.tiltDeg ?? 0}
          fmt={(degrees) => `${Math.round(degrees)}°`}
          onChange={(degrees) => set({ tiltDeg: degrees || undefined })}
        />
        <StepperRow
          label="Letter spacing"
          range={TEXT_FIELDS.trackingEm}
          value={look.trackingEm ?? 0}
          fmt={withUnit('em')}
          onChange={(em) => set({ trackingEm: em || undefined })}
        />
      </div>
      <ChoiceRow
        label="Accent small words"
        title="Minor words (a, in, to…) use the accent colour"
        segments={offOn('No accent colour on small words', 'Accent colour on small words')}
        value={look.accentOn ? 'on' : 'off'}
        onPick={(key) => set({ accentOn: key === 'on' })}
      />
      <ChoiceRow
        label="Capitalisation"
        segments={CASES}
        value={look.caseMode ?? 'none'}
        onPick={(caseMode) => set({ caseMode })}
      />
      {el === 'title' && (
        <Group label="Auto-emoji" title="Appends a keyword-matched emoji to the title">
          <EmojiChoice on={look.emojiOn} onChange={(emojiOn) => set({ emojiOn })} />
        </Group>
      )}
    </>
  );
}
