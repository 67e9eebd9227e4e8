/*
 * Draws the title on the stage, lets it be edited in place and plays its typewriter effect with
 * sound. `stageText` settles which text is shown and whether it is a placeholder, and the text
 * becomes a node that `Overlay` frames. A double-click sets `editing`, which swaps the drawn text
 * for an `InlineEdit`; `commit` clears it and passes the typed and the original text to the store.
 */
import { useMemo, useState } from 'react';
import { titleBox } from '../../../../shared/caption/lookBox.ts';
import { withRows } from '../../../../shared/caption/withRows.ts';
import { lineBgStyle } from '../../../../shared/looks/textStyle.ts';
import { GHOST_TEXT, stageText } from '../../../lib/stage/stageInput.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { useStageTypewriter, useTypewriterSound } from '../../../store/stage/useStageTypewriter.ts';
import { LookView } from '../LookView.tsx';
import { GHOST_STYLE } from './ghostStyle.ts';
import { InlineEdit } from './InlineEdit.tsx';
import { Overlay } from './Overlay.tsx';
import { useRowEnds } from './useRowEnds.ts';

interface TitleOverlayProps {
  text: string;
  editable: boolean;
  /** The tooltip that says why it can't be edited. */
  hint: string | undefined;
  exportStart: number;
}

export function TitleOverlay({ text: ownText, editable, hint, exportStart }: TitleOverlayProps) {
  const look = useEditor((state) => state.title);
  const mode = useEditor((state) => state.mode);
  const selected = useEditor((state) => state.stageSel === 'title');
  const [editing, setEditing] = useState(false);
  const { text, ghost } = stageText(ownText, GHOST_TEXT.title, editing);

  // Selecting the title is enough to switch the effect off, as are editing it and showing the
  // placeholder.
  const types = look.anim === 'typewriter' && !editing && !selected && !ghost;
  const view = useStageTypewriter(mode, look, text, types, exportStart);
  useTypewriterSound(mode, look, text, types, exportStart);
  const whole = useMemo(() => titleBox(look, text), [look, text]);
  const rowEnds = useRowEnds(whole);
  // A number in `view` draws a partly typed title, but the row ends still come from the whole
  // text. Otherwise a word could begin on one row and jump to the next as it grows.
  const node = withRows(typeof view === 'number' ? titleBox(look, text, view) : whole, rowEnds);

  const commit = (typed: string, shown: string) => {
    setEditing(false);
    useEditor.getState().commitTitleEdit(typed, shown);
  };
  return (
    <Overlay
      el="title"
      ghost={ghost}
      boxKey={ghost ? 'ghost' : undefined}
      box={{
        className: node.className,
        style: {
          ...node.style,
          ...(ghost && GHOST_STYLE),
          ...(view === 'hidden' && { visibility: 'hidden' }),
        },
        title: hint,
        onDoubleClick: editable ? () => setEditing(true) : undefined,
      }}
    >
      {editing ? (
        <span key="edit" style={lineBgStyle(look)}>
          <InlineEdit multiline label="Title text" text={text} onDone={commit} />
        </span>
      ) : ghost ? (
        text
      ) : (
        <LookView node={node} />
      )}
    </Overlay>
  );
}
