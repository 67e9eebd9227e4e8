import { EditorShell } from '../components/shell/EditorShell.tsx';
import { stepForMode } from '../lib/modes/steps.ts';
import { useEditor } from '../store/useEditor.ts';
import { useModeScreen } from './modeScreens.tsx';

/** The editor screen in its current mode. */
export function Editor() {
  const mode = useEditor((state) => state.mode);
  return <EditorShell step={stepForMode(mode)} {...useModeScreen(mode)} />;
}
