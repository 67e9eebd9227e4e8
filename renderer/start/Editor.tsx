import { stepForMode } from '../lib/modes/steps.ts';
import { useEditor } from '../store/editor/useEditor.ts';
import { ContextualShell } from './ContextualShell.tsx';
import { useModeScreen } from './modeScreens.tsx';

/** The editor screen in its current mode. */
export function Editor() {
  const mode = useEditor((state) => state.mode);
  return <ContextualShell mode={mode} step={stepForMode(mode)} {...useModeScreen(mode)} />;
}
