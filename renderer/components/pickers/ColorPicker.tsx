/*
 * Lets the user set one colour channel of the caption or title by preset, hex code or a square
 * with a hue strip. The store holds the only lasting copy, as hex: each render derives hue,
 * saturation and brightness from it, and every way of picking ends in the same setColor call. The
 * square and the strip are both a ColourArea, which knows only fractions from 0 to 1 and leaves
 * their meaning to its onPick.
 */
import { type CSSProperties, type KeyboardEvent, type PointerEvent, useState } from 'react';
import { clamp } from '../../../shared/general/clamp.ts';
import { hexToRgb } from '../../../shared/looks/textStyle.ts';
import { channelHex } from '../../lib/looks/colourChannels.ts';
import { hsv2rgb, rgb2hsv, rgbToHex, typedHex } from '../../lib/looks/colourMath.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { FOLD, useFold } from '../../store/shell/rememberedFlags.ts';
import { Button } from '../controls/Button.tsx';
import { IconChevronDown, IconChevronUp } from '../controls/Icons.tsx';
import { TextField } from '../controls/TextField.tsx';
import { usePointerDrag } from '../controls/usePointerDrag.ts';
import styles from './ColorPicker.module.css';

/**
 * Written in capitals, because the pressed state compares them with the upper-case hex of the
 * channel.
 */
const PRESETS = ['#FFE000', '#B14CFF', '#00E5FF', '#C6FF00', '#FF2E9F', '#FFFFFF', '#000000'];

/**
 * A fraction of the area for each key press: 5% of saturation or brightness, or 18 of the 360
 * degrees of hue.
 */
const KEY_STEP = 0.05;
/**
 * Steps as x and y. As y grows downwards, up is negative, which the square turns into more
 * brightness through 1 - y.
 */
const ARROWS: Readonly<Record<string, [number, number]>> = {
  ArrowLeft: [-KEY_STEP, 0],
  ArrowRight: [KEY_STEP, 0],
  ArrowUp: [0, -KEY_STEP],
  ArrowDown: [0, KEY_STEP],
};

interface ColourAreaProps {
  label: string;
  className: string;
  style?: CSSProperties;
  /** The marker's place, as fractions of the area. */
  x: number;
  y: number;
  /** A drag keeps calling the one from its press, so that passing through grey doesn't lose the hue. */
  onPick(x: number, y: number): void;
}

function ColourArea({ label, className, style, x, y, onPick }: ColourAreaProps) {
  const startDrag = usePointerDrag();
  // Pointer and keys both pass through here, so onPick never gets a place outside the area, even
  // when a drag leaves it.
  const pick = (toX: number, toY: number) => onPick(clamp(toX, 0, 1), clamp(toY, 0, 1));

  function onPointerDown(event: PointerEvent): void {
    // Measured once at the press and used for the whole drag. With left at 100 and a width of 200,
    // a pointer at 350 gives 1.25, which pick clamps to 1.
    const { left, top, width, height } = event.currentTarget.getBoundingClientRect();
    const move = (at: { clientX: number; clientY: number }) =>
      pick((at.clientX - left) / width, (at.clientY - top) / height);
    startDrag(event, { onMove: move });
    // The press itself picks too, so a click without any movement sets a colour.
    move(event);
  }

  function onKeyDown(event: KeyboardEvent): void {
    // Other keys have no entry and keep their usual effect, such as Tab moving the focus.
    const step = ARROWS[event.key];
    if (!step) return;
    // Keeps the arrow keys from scrolling what lies around the area.
    event.preventDefault();
    // Steps from the place last drawn. From 0.98 a step right gives 1.03, clamped to 1. The hue
    // strip ignores y, so up and down leave its hue where it is.
    pick(x + step[0], y + step[1]);
  }

  return (
    <div
      className={className}
      style={style}
      role="slider"
      tabIndex={0}
      aria-label={label}
      aria-valuenow={Math.round(x * 100)}
      onPointerDown={onPointerDown}
      onKeyDown={onKeyDown}
    >
      <i className={styles.marker} style={{ left: `${x * 100}%`, top: `${y * 100}%` }} />
    </div>
  );
}

/** Only six whole digits are a colour, so the field keeps what is typed on the way there until it is left. */
function HexField({ hex, onPick }: { hex: string; onPick(hex: string): void }) {
  // Null means that the field shows the stored colour. Leaving the field drops an unfinished draft
  // and brings that colour back.
  const [draft, setDraft] = useState<string | null>(null);
  return (
    <TextField
      title="Hex colour code"
      aria-label="Hex colour code"
      value={draft ?? hex}
      onFocus={(event) => event.target.select()}
      onBlur={() => setDraft(null)}
      onChange={({ target: { value } }) => {
        // The draft keeps the text exactly as typed, while the colour is passed on only once
        // typedHex accepts it. Without the draft, half a code would be replaced by the stored hex
        // at each key.
        const typed = typedHex(value);
        setDraft(value);
        if (typed) onPick(typed);
      }}
    />
  );
}

/** Edits the selected colour channel of the caption or title; of the selected element by default. */
export function ColorPicker({ el }: { el?: 'caption' | 'title' }) {
  const element = useEditor((state) => el ?? state.selectedEl);
  const channel = useEditor((state) => state.selectedChannel);
  // Anything but the title reads from the caption.
  const hex = useEditor((state) =>
    channelHex(element === 'title' ? state.title : state.caption, channel).toUpperCase(),
  );
  const [open, setOpen] = useFold(FOLD.colourCustom);
  // A grey has no hue of its own, so the hue can't be recovered from the stored hex once the
  // saturation is 0.
  const [h, s, v] = rgb2hsv(...hexToRgb(hex));
  const set = (colour: string) => useEditor.getState().setColor(element, channel, colour);
  // With white stored, a press halfway along the hue strip calls this with 180, 1 and 1, which
  // gives cyan.
  const setHsv = (...hsv: [number, number, number]) => set(rgbToHex(...hsv2rgb(...hsv)));

  return (
    <fieldset className={styles.picker} aria-label="Pick any colour">
      <div className={styles.presets}>
        {PRESETS.map((preset) => (
          <button
            key={preset}
            type="button"
            title={preset}
            aria-pressed={preset === hex}
            style={{ background: preset }}
            onClick={() => set(preset)}
          />
        ))}
      </div>
      <div className={styles.hexRow}>
        <i className={styles.swatch} style={{ background: hex }} />
        <HexField hex={hex} onPick={set} />
        <Button
          title={open ? 'Hide the colour square' : 'Pick any colour from a colour square'}
          aria-expanded={open}
          onClick={() => setOpen(!open)}
        >
          Any colour
          {open ? <IconChevronUp size={14} /> : <IconChevronDown size={14} />}
        </Button>
      </div>
      {open && (
        <>
          <ColourArea
            label="Saturation and brightness"
            className={styles.square!}
            style={{ backgroundColor: `hsl(${h} 100% 50%)` }}
            x={s}
            y={1 - v}
            onPick={(x, y) => setHsv(h, x, 1 - y)}
          />
          {/* From white, grey or black, a hue alone would change nothing. */}
          <ColourArea
            label="Hue"
            className={styles.hues!}
            x={h / 360}
            y={0.5}
            onPick={(x) => setHsv(x * 360, s || 1, v || 1)}
          />
        </>
      )}
    </fieldset>
  );
}
