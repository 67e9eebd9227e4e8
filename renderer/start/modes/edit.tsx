import { EditActions } from '../../components/edit/EditActions.tsx';
import { EditDock } from '../../components/edit/EditDock.tsx';
import { EditExportRows } from '../../components/edit/EditExportRows.tsx';
import { EditTranscript } from '../../components/edit/EditTranscript.tsx';
import { EditDropTile } from '../../components/files/EditDropTile.tsx';
import { EditLeftColumn } from '../../components/queue/EditLeftColumn.tsx';
import { Queue } from '../../components/queue/Queue.tsx';
import { EditPreview } from '../../components/stage/Preview.tsx';
import { StylePanel } from '../../components/style/StylePanel.tsx';
import { installEditMode } from '../../store/editor/editMode.ts';
import { editProject } from '../../store/editor/editProject.ts';
import { selectedClip } from '../../store/editor/queue.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { usePreview } from '../../store/previews/usePreview.ts';
import { ContextualShell } from '../ContextualShell.tsx';
import { takeClip, takeFolder } from '../handOvers.ts';
import type { ModeRecord } from './modeRecord.ts';

function Screen() {
  const count = useEditor((state) => state.queue.length);
  const selectedId = useEditor((state) => state.selectedClipId);
  const hasTranscript = usePreview(({ byClip }) => !!byClip[selectedId ?? '']?.words.length);
  const backdropPath = useEditor((state) => selectedClip(state)?.path);
  return (
    <ContextualShell
      step="edit"
      left={<EditTranscript />}
      hasTranscript={hasTranscript}
      leftTabs={{
        label: 'Videos',
        count,
        content: (
          <EditLeftColumn>
            <Queue />
          </EditLeftColumn>
        ),
      }}
      centre={count > 0 ? <EditPreview /> : <EditDropTile onClip={takeClip} onFolder={takeFolder} />}
      right={<StylePanel />}
      backdropPath={backdropPath}
      rightLabel="Style"
      timeline={<EditDock />}
    />
  );
}

export const edit: ModeRecord = {
  install: installEditMode,
  Screen,
  ActionBar: EditActions,
  ExportRows: EditExportRows,
  project: editProject,
};
