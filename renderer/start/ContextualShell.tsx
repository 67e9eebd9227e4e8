import type { ProjectMode } from '../../shared/records/projectFile.ts';
import { EditorShell, type EditorShellProps } from '../components/shell/EditorShell.tsx';
import { useEditor } from '../store/editor/useEditor.ts';

/** The shell, whose right column is named after the overlay that is selected on the stage and can let go of it. */
export function ContextualShell({ mode, ...shell }: EditorShellProps & { mode: ProjectMode }) {
  const selected = useEditor((state) => state.stageSel);
  const selectStage = useEditor((state) => state.selectStage);
  if (selected === null || mode === 'multicam') return <EditorShell {...shell} />;
  const names = { caption: 'Caption', title: mode === 'street' ? 'Question' : 'Title', wm: 'Watermark' };
  return <EditorShell {...shell} rightLabel={names[selected]} onRightClose={() => selectStage(null)} />;
}
