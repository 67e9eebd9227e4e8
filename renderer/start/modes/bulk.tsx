import { QualityRows } from '../../components/exports/QualityRows.tsx';
import { TightenControl } from '../../components/exports/TightenControl.tsx';
import { BulkActions } from '../../components/folder/BulkActions.tsx';
import { BulkQueue } from '../../components/folder/BulkQueue.tsx';
import { FolderDock } from '../../components/folder/FolderDock.tsx';
import { FolderTranscript } from '../../components/folder/FolderTranscript.tsx';
import { EditLeftColumn } from '../../components/queue/EditLeftColumn.tsx';
import { BulkPreview } from '../../components/stage/Preview.tsx';
import { MusicFolderControls } from '../../components/style/MusicControls.tsx';
import { StylePanel } from '../../components/style/StylePanel.tsx';
import { selectedBulkClip } from '../../lib/folder/bulkClip.ts';
import { installBulkMode } from '../../store/folder/bulkMode.ts';
import { bulkProject } from '../../store/folder/bulkProject.ts';
import { useBulk } from '../../store/folder/useBulk.ts';
import { usePreview } from '../../store/previews/usePreview.ts';
import { ContextualShell } from '../ContextualShell.tsx';
import type { ModeRecord } from './modeRecord.ts';

function Screen() {
  const count = useBulk((state) => state.clips.length);
  const onStage = useBulk((state) => selectedBulkClip(state)?.id);
  const hasTranscript = usePreview(({ byClip }) => !!byClip[onStage ?? '']?.words.length);
  const backdropPath = useBulk((state) => selectedBulkClip(state)?.path);
  return (
    <ContextualShell
      step="edit"
      left={<FolderTranscript />}
      hasTranscript={hasTranscript}
      leftTabs={{
        label: 'Videos',
        count,
        content: (
          <EditLeftColumn>
            <BulkQueue />
          </EditLeftColumn>
        ),
      }}
      centre={<BulkPreview />}
      right={<StylePanel music={<MusicFolderControls />} />}
      backdropPath={backdropPath}
      rightLabel="Style"
      timeline={<FolderDock />}
    />
  );
}

const ExportRows = () => (
  <>
    <QualityRows />
    <TightenControl />
  </>
);

const { owns, onEvent } = useBulk.getState();

export const bulk: ModeRecord = {
  install: installBulkMode,
  Screen,
  ActionBar: BulkActions,
  ExportRows,
  hasOwnProgress: true,
  runs: { owns, onEvent },
  project: bulkProject,
};
