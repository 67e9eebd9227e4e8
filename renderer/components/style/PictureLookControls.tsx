/*
 * Edits the picture look held in the editor store: preset chips, three grade sliders, a colour
 * fill and a caption backdrop. Every control writes a patch through the same setter, while a chip
 * applies a whole look by its key. The marked chip is worked out from the look at each render and
 * not stored here, so it follows any change to the store.
 */
import { isIdentityLook, LOOKS } from '../../../shared/looks/pictureLook.ts';
import { roundTo } from '../../../shared/looks/round.ts';
import type { PictureLook } from '../../../shared/records/looks.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { Button } from '../controls/Button.tsx';
import { Chip, Chips } from '../controls/Chips.tsx';
import { Group } from '../controls/Group.tsx';
import { Row } from '../controls/Row.tsx';
import { Segmented } from '../controls/Segmented.tsx';
import { Slider } from '../controls/Slider.tsx';
import { Toggle } from '../controls/Toggle.tsx';
import styles from './PictureLookControls.module.css';

/**
 * The keys are what is stored as the fill's mode; the constant assertion keeps them literal types,
 * so the picker can only report one of these four.
 */
const MODES = [
  { key: 'normal', label: 'Normal' },
  { key: 'multiply', label: 'Multiply' },
  { key: 'screen', label: 'Screen' },
  { key: 'overlay', label: 'Overlay' },
] as const;

/**
 * Each key names a numeric field of the look, used both to read the slider's value and to write
 * the patch. The neutral value 1 lies in the middle of each range, such as 0.4 to 1.6 for
 * exposure.
 */
const GRADE = [
  { key: 'exposure', label: 'Exposure', min: 0.4, max: 1.6 },
  { key: 'contrast', label: 'Contrast', min: 0.5, max: 1.5 },
  { key: 'saturation', label: 'Saturation', min: 0, max: 2 },
] as const;

/**
 * Covers the three grades and the fill but not the backdrop, so switching on only the backdrop
 * still counts as ungraded. With no preset set, exposure 1 and the rest neutral marks 'none',
 * while exposure 1.2 marks no chip.
 */
const isUngraded = ({ exposure, contrast, saturation, fill }: PictureLook): boolean =>
  exposure === 1 && contrast === 1 && saturation === 1 && !fill.on;

/** The chip that is marked; none after a change by hand. */
const shownLook = (look: PictureLook): string | undefined =>
  look.preset ?? (isUngraded(look) ? 'none' : undefined);

function FillRows() {
  const fill = useEditor((state) => state.pictureLook.fill);
  const setPictureLook = useEditor((state) => state.setPictureLook);
  // The patch is laid over the current fill so that the setter gets a complete one. Changing only
  // the opacity keeps the colour and mode, and switching the fill off keeps all three for when it
  // is switched on again.
  const change = (patch: Partial<PictureLook['fill']>) => setPictureLook({ fill: { ...fill, ...patch } });
  // A browser's colour input reports lower-case hex, so it is upper-cased before it is stored:
  // #ffcc00 becomes #FFCC00.
  return (
    <>
      <Row label="Fill">
        <Toggle label="Colour fill" on={fill.on} onClick={() => change({ on: !fill.on })} />
      </Row>
      {fill.on && (
        <div className={styles.detail}>
          <Row label="Colour">
            <input
              type="color"
              aria-label="Fill colour"
              className={styles.well}
              value={fill.hex}
              onChange={(event) => change({ hex: event.target.value.toUpperCase() })}
            />
          </Row>
          <Row label="Opacity">
            <Slider
              label="Fill opacity"
              min={0}
              max={1}
              value={fill.opacity}
              onChange={(opacity) => change({ opacity: roundTo(2, opacity) })}
            />
          </Row>
          <Segmented
            fill
            label="How the fill blends"
            segments={MODES}
            value={fill.mode}
            onPick={(mode) => change({ mode })}
          />
        </div>
      )}
    </>
  );
}

function BackdropRows() {
  const backdrop = useEditor((state) => state.pictureLook.backdrop);
  const setPictureLook = useEditor((state) => state.setPictureLook);
  // Merges like the fill's change does: strength and size survive the toggle, though their sliders
  // are hidden while the backdrop is off.
  const change = (patch: Partial<PictureLook['backdrop']>) =>
    setPictureLook({ backdrop: { ...backdrop, ...patch } });
  return (
    <>
      <Row label="Caption backdrop">
        <Toggle label="Caption backdrop" on={backdrop.on} onClick={() => change({ on: !backdrop.on })} />
      </Row>
      {backdrop.on && (
        <div className={styles.detail}>
          <Row label="Strength">
            <Slider
              label="Backdrop strength"
              min={0}
              max={1}
              value={backdrop.strength}
              onChange={(strength) => change({ strength: roundTo(2, strength) })}
            />
          </Row>
          <Row label="Size">
            <Slider
              label="Backdrop size"
              min={0.1}
              max={0.6}
              value={backdrop.size}
              onChange={(size) => change({ size: roundTo(2, size) })}
            />
          </Row>
        </div>
      )}
    </>
  );
}

/** The grade of the picture, a colour laid over it, and a darker band behind the captions. */
export function PictureLookControls() {
  // Takes the whole look, because the chips, the sliders and the Reset link all depend on it. The
  // fill and backdrop rows select their own parts.
  const look = useEditor((state) => state.pictureLook);
  const { setPictureLook, applyLook, resetPictureLook } = useEditor.getState();
  // Undefined matches no key, which leaves every chip unpressed.
  const shown = shownLook(look);
  return (
    <Group
      label="Look"
      action={
        !isIdentityLook(look) && (
          <Button look="link" onClick={resetPictureLook}>
            Reset
          </Button>
        )
      }
    >
      <Chips columns={4}>
        {LOOKS.map(({ key, label }) => (
          <Chip key={key} pressed={key === shown} onClick={() => applyLook(key)}>
            {label}
          </Chip>
        ))}
      </Chips>
      {GRADE.map(({ key, label, min, max }) => (
        <Row key={key} label={label}>
          <Slider
            label={label}
            min={min}
            max={max}
            value={look[key]}
            onChange={(value) => setPictureLook({ [key]: roundTo(2, value) })}
          />
        </Row>
      ))}
      <FillRows />
      <BackdropRows />
    </Group>
  );
}
