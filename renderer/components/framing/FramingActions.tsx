/*
 * Renders the framing buttons for the segment under the playhead. Adding or switching a person
 * goes through changeFromHere and applies from the playhead on, whereas the follow toggle edits
 * the segment's first region directly. These three appear only in a single layout; the caller's
 * extra buttons and the reset don't depend on it. Wording, undo labels and the reset itself can be
 * replaced through the props.
 */
import type { ReactNode } from 'react';
import { isAuto } from '../../../shared/framing/layoutDoc.ts';
import { actionTime } from '../../lib/framing/boxEdits.ts';
import { isWorthSaving } from '../../lib/framing/isWorthSaving.ts';
import type { LayoutEntry } from '../../lib/framing/layoutEntry.ts';
import { addSpeakerFrom, swapSpeakerFrom } from '../../lib/framing/peopleOnScreen.ts';
import { setRegionFollow } from '../../lib/framing/setRegionFollow.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { editLayout } from '../../store/framing/editLayout.ts';
import { useLayoutDoc } from '../../store/framing/useLayoutDoc.ts';
import { Button } from '../controls/Button.tsx';
import { changeFromHere } from './changeFromHere.ts';
import type { LayoutBoxesProps } from './layoutBoxesProps.ts';

interface FramingActionsProps extends LayoutBoxesProps {
  layoutKey: string;
  entry: LayoutEntry;
  /**
   * Must point at an existing segment of the entry's document, because the lookup below isn't
   * guarded.
   */
  segmentIndex: number;
  /** Nothing of the clip is left from the playhead on. */
  isOver: boolean;
  /** Further buttons, before the reset. */
  children?: ReactNode;
}

/**
 * Replaces the titles of the buttons that are disabled at the end of the clip, so the tooltip says
 * why.
 */
const OVER = 'The clip ends here. Go back to where the change is to begin';

/** The buttons that change who is framed from the playhead on. */
export function FramingActions(props: FramingActionsProps) {
  const { layoutKey, entry, segmentIndex, isOver, getPlayhead, labels = {}, undoLabels = {} } = props;
  // Without overrides, the reset shows only when the entry is worth saving, and it returns this
  // clip's layout to its draft.
  const {
    showReset = isWorthSaving(entry),
    onReset = () => useLayoutDoc.getState().resetToDraft(layoutKey),
  } = props;
  const { layout, regions } = entry.doc.segments[segmentIndex]!;
  const isSingle = layout === 'single';
  // A segment without regions counts as not following; its toggle isn't rendered either.
  const follows = !!regions[0] && isAuto(regions[0]);

  // The undo label names the state being entered: a region that follows gets the manual label and
  // false, one that doesn't gets the follow label and true. Region 0 is enough, since the toggle
  // is shown only in a single layout.
  const toggleFollow = () =>
    editLayout(layoutKey, follows ? UNDO_LABEL.framingManual : UNDO_LABEL.framingFollow, (doc) =>
      setRegionFollow(doc, entry.draft, segmentIndex, 0, actionTime(getPlayhead()), !follows),
    );

  return (
    <>
      {isSingle && (
        <Button
          disabled={isOver}
          title={isOver ? OVER : 'Show two people, one above the other, from here to the end of the clip'}
          onClick={() =>
            changeFromHere(props, undoLabels.add ?? UNDO_LABEL.framingSpeakerAdd, addSpeakerFrom)
          }
        >
          {labels.twoPeople ?? 'Show 2 people'}
        </Button>
      )}
      {isSingle && !props.hideSwitch && (
        <Button
          disabled={isOver}
          title={isOver ? OVER : 'Follow the other person instead, from here to the end of the clip'}
          onClick={() => changeFromHere(props, undoLabels.swap ?? UNDO_LABEL.framingSwap, swapSpeakerFrom)}
        >
          Switch person
        </Button>
      )}
      {isSingle && props.followToggle && regions[0] && (
        <Button
          aria-pressed={follows}
          title={
            follows
              ? 'The box follows their face — click to keep it where it is'
              : 'The box stays where you put it — click to follow their face again'
          }
          onClick={toggleFollow}
        >
          Follows face
        </Button>
      )}
      {props.children}
      {showReset && (
        <Button
          data-reset
          title={
            labels.resetTitle ?? 'Throw away the framing you set by hand and let it follow the speaker again'
          }
          onClick={() => onReset()}
        >
          {labels.reset ?? 'Back to auto framing'}
        </Button>
      )}
    </>
  );
}
