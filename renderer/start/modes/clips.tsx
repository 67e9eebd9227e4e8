import { UndoRedo } from '../../components/actions/UndoRedo.tsx';
import { ClipsDrop } from '../../components/clips/ClipsDrop.tsx';
import { StylePanel } from '../../components/style/StylePanel.tsx';
import { idleMode } from '../../lib/modes/idleMode.ts';
import { installModeActions } from '../../lib/modes/modeActions.ts';
import { ContextualShell } from '../ContextualShell.tsx';
import type { ModeRecord } from './modeRecord.ts';

const install = (): void =>
  installModeActions(
    'clips',
    idleMode(() => 'There are no clips here yet'),
  );

const Screen = () => (
  <ContextualShell
    step="clips"
    left={null}
    centre={<ClipsDrop />}
    right={<StylePanel />}
    rightLabel="Style"
  />
);

export const clips: ModeRecord = { install, Screen, ActionBar: UndoRedo };
