/*
 * Puts the quality choices above the tighten control, which also gets a line on what the chosen
 * level does to the selected clip.
 */
import { fmtDuration } from '../../lib/format/fmtDuration.ts';
import { tightenOverride } from '../../lib/jobs/tightenOverride.ts';
import { tightenLine, tightenReadout } from '../../lib/words/tightenReadout.ts';
import { selectedClip } from '../../store/editor/queue.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { usePreview } from '../../store/previews/usePreview.ts';
import { QualityRows } from '../exports/QualityRows.tsx';
import { TightenControl } from '../exports/TightenControl.tsx';

export function EditExportRows() {
  const editClip = useEditor(selectedClip);
  const level = useEditor((state) => state.tighten);
  const preview = usePreview(({ byClip }) => byClip[editClip?.id ?? '']);
  // Null, not undefined, until there is a clip with a ready preview: TightenControl keeps an empty
  // line for null but leaves the line out for undefined.
  const readout = editClip && preview?.status === 'ready' ? tightenReadout(editClip, preview, level) : null;
  return (
    <>
      <QualityRows />
      <TightenControl
        override={tightenOverride('edit', { editClip })}
        readout={readout && tightenLine(readout, fmtDuration)}
      />
    </>
  );
}
