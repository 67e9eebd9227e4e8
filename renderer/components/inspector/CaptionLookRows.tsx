/*
 * Renders two rows of caption settings: how the spoken word is set apart, and how many words a
 * caption holds. Both read the caption from the editor store and write small patches back through
 * setCaption, so neither holds state of its own and the pressed chip follows the store.
 */
import { DEFAULT_KARAOKE_SCALE, karaokeStyleOf } from '../../../shared/looks/karaoke.ts';
import { WORDS_PER_CAPTION_MAX } from '../../../shared/looks/lookKeys.ts';
import { CAPTION_FIELDS } from '../../../shared/looks/textLookFields.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { Chip, Chips } from '../controls/Chips.tsx';
import { Group } from '../controls/Group.tsx';
import { RangeStepper } from './RangeStepper.tsx';

const TREATMENTS = [
  { key: 'colour', label: 'Colour', hint: 'Recolour the spoken word.' },
  { key: 'highlighter', label: 'Marker', hint: 'Wipe a highlighter band across it, left to right.' },
  { key: 'underline', label: 'Underline', hint: 'Sweep a thick rule beneath it.' },
  { key: 'outline', label: 'Outline', hint: 'Stroke the letterforms themselves.' },
  { key: 'scale', label: 'Scale', hint: 'Pop it larger than the rest of the line.' },
] as const;

/**
 * Picking a treatment also sets karaoke to true, so that a choice made while the highlight is off
 * turns it on. The size stepper is there only while the treatment is 'scale'.
 */
export function SpokenWordRow() {
  const treatment = useEditor((state) => karaokeStyleOf(state.caption));
  const scale = useEditor((state) => state.caption.karaokeScale ?? DEFAULT_KARAOKE_SCALE);
  // Actions are taken from getState, without a subscription, because only the values above need to
  // cause a render.
  const { setCaption } = useEditor.getState();
  return (
    <Group label="Spoken word">
      <Chips columns={3}>
        {TREATMENTS.map(({ key, label, hint }) => (
          <Chip
            key={key}
            title={hint}
            pressed={key === treatment}
            onClick={() => setCaption({ karaokeStyle: key, karaoke: true })}
          >
            {label}
          </Chip>
        ))}
      </Chips>
      {treatment === 'scale' && (
        <RangeStepper
          label="Spoken word size"
          range={CAPTION_FIELDS.karaokeScale}
          value={scale}
          fmt={(value) => `${value.toFixed(2)}×`}
          onChange={(karaokeScale) => setCaption({ karaokeScale })}
        />
      )}
    </Group>
  );
}

/**
 * Counts start at 1, since index 0 becomes 1: a maximum of 4 would give 1, 2, 3, 4. A 0 would
 * press Auto as well, which tests for a falsy value.
 */
const COUNTS = Array.from({ length: WORDS_PER_CAPTION_MAX }, (_, index) => index + 1);

export function WordsPerCaptionRow() {
  const chosen = useEditor((state) => state.caption.wordsPerCaption);
  // Called without a count, as Auto does, this writes undefined, and then no number is pressed.
  const choose = (wordsPerCaption?: number) => useEditor.getState().setCaption({ wordsPerCaption });
  return (
    <Group label="Words per caption">
      <Chips columns={COUNTS.length + 1}>
        <Chip title="Break lines on the natural 3–6 word rhythm" pressed={!chosen} onClick={() => choose()}>
          Auto
        </Chip>
        {COUNTS.map((count) => (
          <Chip
            key={count}
            aria-label={`${count} words per caption`}
            pressed={count === chosen}
            onClick={() => choose(count)}
          >
            {count}
          </Chip>
        ))}
      </Chips>
    </Group>
  );
}
