import { EditorShell, type EditorShellProps } from '../components/shell/EditorShell.tsx';
import { useEditor } from '../store/editor/useEditor.ts';

interface ContextualShellProps extends EditorShellProps {
  /** What the mode calls the title overlay. */
  titleName?: string;
}

/** The shell, whose right column is named after the overlay that is selected on the stage and can let go of it. */
export function ContextualShell({ titleName = 'Title', ...shell }: ContextualShellProps) {
  const selected = useEditor((state) => state.stageSel);
  const selectStage = useEditor((state) => state.selectStage);
  if (selected === null) return <EditorShell {...shell} />;
  const names = { caption: 'Caption', title: titleName, wm: 'Watermark' };
  return <EditorShell {...shell} rightLabel={names[selected]} onRightClose={() => selectStage(null)} />;
}
