import { ContextualPanel, type StreetQuestion } from '../components/inspector/ContextualPanel.tsx';
import { EditorShell, type EditorShellProps } from '../components/shell/EditorShell.tsx';
import { CardBackdropProvider } from '../components/style/cards/CardBackdrop.tsx';
import { useEditor } from '../store/editor/useEditor.ts';

interface ContextualShellProps extends EditorShellProps {
  /** What the mode calls the title overlay. */
  titleName?: string;
  /** The video whose first frame lies behind the style cards. */
  backdropPath?: string | null | undefined;
  question?: StreetQuestion;
}

/** The shell of a mode with a stage: while an overlay is selected, its inspector takes the right column. */
export function ContextualShell({
  titleName = 'Title',
  backdropPath,
  question,
  ...shell
}: ContextualShellProps) {
  const selected = useEditor((state) => state.stageSel);
  const { selectStage } = useEditor.getState();
  const names = { caption: 'Caption', title: titleName, wm: 'Watermark' };
  return (
    <CardBackdropProvider path={backdropPath ?? null}>
      <EditorShell
        {...shell}
        right={shell.right && <ContextualPanel base={shell.right} question={question} />}
        {...(selected && { rightLabel: names[selected], onRightClose: () => selectStage(null) })}
      />
    </CardBackdropProvider>
  );
}
