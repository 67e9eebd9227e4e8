import { UndoRedo } from '../../components/actions/UndoRedo.tsx';
import { StylePanel } from '../../components/style/StylePanel.tsx';
import { ContextualShell } from '../ContextualShell.tsx';
import type { ModeRecord } from './modeRecord.ts';

const Screen = () => (
  <ContextualShell
    step="street"
    titleName="Question"
    left={null}
    centre={null}
    right={<StylePanel />}
    rightLabel="Interview"
  />
);

export const street: ModeRecord = { install() {}, Screen, ActionBar: UndoRedo };
