/*
 * Lays the framing boxes over the video and places the framing buttons and an optional hint around
 * them. The layout entry and the playhead decide which segment is shown, and each of its regions
 * becomes a FramingBox. The measured size of the layer gives the rectangle the picture really
 * fills, which the boxes and clicks on faces are relative to. While a person is being added, a
 * capture surface covers the picture and takes the next press.
 */
import type { PointerEvent } from 'react';
import { actionTime } from '../../lib/framing/boxEdits.ts';
import { contentRect } from '../../lib/framing/contentRect.ts';
import { removeSpeakerFrom } from '../../lib/framing/peopleOnScreen.ts';
import { segmentIndexAt, splitFrom } from '../../lib/framing/segments.ts';
import { paneLabel, speakerColor, speakerLabel } from '../../lib/framing/speakerColors.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { useLayoutDoc } from '../../store/framing/useLayoutDoc.ts';
import { markHintSeen, useHint } from '../../store/shell/rememberedFlags.ts';
import { Button } from '../controls/Button.tsx';
import { useSize } from '../controls/useSize.ts';
import { changeFromHere } from './changeFromHere.ts';
import { FramingActions } from './FramingActions.tsx';
import { FramingBox } from './FramingBox.tsx';
import styles from './LayoutBoxes.module.css';
import type { LayoutBoxesProps } from './layoutBoxesProps.ts';
import { useAddingPerson } from './useAddingPerson.ts';

/** The player's own controls lie below this. */
const CONTROLS_PX = 64;
/**
 * Height set aside for the row of buttons when deciding whether it fits under the picture.
 */
const ACTIONS_PX = 40;
const ACTIONS_GAP_PX = 12;

/** The framing of a wide video as boxes over it, to move, zoom, split and reset. */
export function LayoutBoxes(props: LayoutBoxesProps) {
  const { video, layoutKey, playhead, getPlayhead, onAddPersonAt } = props;
  const entry = useLayoutDoc(({ byClip }) => byClip[layoutKey ?? '']);
  const [sizeRef, { width, height }] = useSize<HTMLDivElement>();
  const [adding, setAdding] = useAddingPerson(props);
  const showsHint = useHint(props.hintKey);

  const segmentIndex = entry ? segmentIndexAt(entry.doc, playhead) : -1;
  const segment = entry?.doc.segments[segmentIndex];
  // The empty layer still carries sizeRef. Without it the size would stay at zero and the boxes
  // would never appear.
  if (!video || !layoutKey || !entry || !segment || width === 0 || height === 0)
    return <div ref={sizeRef} className={styles.layer} />;
  const { doc } = entry;
  // A change "from here on" has no time left within the clip's last frames, where it rests after playing.
  const rest = splitFrom(doc, actionTime(playhead));
  // The split index equals the number of segments when none is left after the playhead. Buttons
  // that change the rest of the clip are then disabled, and the remove buttons disappear.
  const isOver = rest.first === rest.doc.segments.length;
  const picture = contentRect(width, height, doc.sourceWidth, doc.sourceHeight);
  // The bar above the picture stands for the one below. From 104 px (64 + 40) the buttons go under
  // the picture: with a layer 600 px high and a top of 104, they start at 508 px. With 103 px they
  // lie over the picture, above the controls.
  const hasRoomBelow = picture.top >= CONTROLS_PX + ACTIONS_PX;

  // People are removed by slot rather than by index, from the playhead on.
  const remove = (slot: number) =>
    changeFromHere(props, props.undoLabels?.remove ?? UNDO_LABEL.framingSpeakerRemove, (now, t, w, h) =>
      removeSpeakerFrom(now, t, slot, w, h),
    );

  const addAt = (press: PointerEvent) => {
    press.preventDefault();
    const { clientX, clientY } = press;
    const surface = press.currentTarget.getBoundingClientRect();
    // Fractions of the picture, independent of its size on screen: a press 150 px into a width of
    // 600 gives an x of 0.25.
    const [x, y] = [(clientX - surface.left) / surface.width, (clientY - surface.top) / surface.height];
    // Adding ends with the first press, whatever the caller then does with the point.
    setAdding(false);
    onAddPersonAt?.({ x, y, t: actionTime(getPlayhead()), clientX, clientY });
  };

  return (
    <div ref={sizeRef} className={styles.layer}>
      <div className={styles.picture} style={picture}>
        {segment.regions.map((region, regionIndex) => {
          // A theme from the caller overrides the speaker's colour; its label gives way to the
          // pane's own label.
          const theme = props.themeFor?.(region.track);
          return (
            <FramingBox
              key={region.slot}
              {...{ video, region, playhead, getPlayhead }}
              place={{ layoutKey, segmentIndex, regionIndex }}
              label={paneLabel(segment, region) ?? theme?.label ?? speakerLabel(doc, region.track)}
              color={theme?.color ?? speakerColor(doc, region.track)}
              onRemove={segment.layout === 'split' && !isOver ? () => remove(region.slot) : null}
            />
          );
        })}
        {adding && (
          <div
            className={styles.capture}
            title="Click the person's face — Esc to cancel"
            onPointerDown={addAt}
          />
        )}
      </div>
      {/* Under the picture where there is room, so that the buttons don't cover the faces. */}
      <div
        className={styles.actions}
        style={
          hasRoomBelow
            ? { top: height - picture.top + ACTIONS_GAP_PX }
            : { bottom: `var(--actions-bottom, ${CONTROLS_PX}px)` }
        }
      >
        <FramingActions {...props} {...{ layoutKey, entry, segmentIndex, isOver }}>
          {onAddPersonAt && (
            <Button
              aria-pressed={adding}
              title="Click a face the analysis missed to add that person"
              onClick={() => {
                // Pausing holds the picture still while the user aims at a face.
                video.pause();
                setAdding(!adding);
              }}
            >
              + Add person
            </Button>
          )}
        </FramingActions>
      </div>
      {showsHint && (
        <p className={styles.hint}>
          <span>{props.hintText}</span>
          <Button look="link" onClick={() => markHintSeen(props.hintKey)}>
            Got it
          </Button>
        </p>
      )}
    </div>
  );
}
