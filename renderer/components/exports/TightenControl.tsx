import { TIGHTEN_OPTIONS } from '../../lib/jobs/exportOptions.ts';
import type { TightenNote } from '../../lib/jobs/tightenOverride.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { Group } from '../controls/Group.tsx';
import { Segmented } from '../controls/Segmented.tsx';

const LABEL = 'Tighten speech';

interface TightenControlProps {
  override?: TightenNote;
  /** What the chosen level does to the clip; null as long as nobody knows. */
  readout?: string | null;
}

export function TightenControl({ override, readout }: TightenControlProps) {
  const tighten = useEditor((state) => state.tighten);
  const setTighten = useEditor((state) => state.setTighten);
  const hasChoice = !override?.hideChoice;
  return (
    <Group label={LABEL} title="Applies to the exported video">
      {hasChoice && (
        <Segmented fill label={LABEL} segments={TIGHTEN_OPTIONS} value={tighten} onPick={setTighten} />
      )}
      {override?.note && <p>{override.note}</p>}
      {hasChoice && readout !== undefined && (
        <p className="num" aria-live="polite">
          {/* Its place is kept: a line that comes later would move "Export" away under the pointer. */}
          {readout ?? '\u00a0'}
        </p>
      )}
    </Group>
  );
}
