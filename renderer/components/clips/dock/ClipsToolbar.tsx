import { clipsPlayhead } from '../../../store/clips/clipsPlayback.ts';
import { selectedOf } from '../../../store/clips/selectors.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { Button } from '../../controls/Button.tsx';
import { IconPlus } from '../../controls/Icons.tsx';
import styles from './ClipsDock.module.css';
import { ClipsKeyframeControls } from './ClipsKeyframeControls.tsx';
import { moveSearchEdge } from './ClipsOverview.tsx';

export function ClipsToolbar() {
  const hasRange = useClips(({ region }) => region !== null);
  const selected = useClips(selectedOf);
  const { clearRegion, addManual } = useClips.getState();
  return (
    <div className={styles.tools}>
      <fieldset aria-label="What to search">
        <Button
          look="link"
          title="Only look for clips after this point"
          onClick={() => moveSearchEdge('start', clipsPlayhead())}
        >
          Search from here
        </Button>
        <Button
          look="link"
          title="Only look for clips before this point"
          onClick={() => moveSearchEdge('end', clipsPlayhead())}
        >
          Search to here
        </Button>
        {hasRange && (
          <Button
            look="link"
            data-accent
            title="Go back to searching the whole recording"
            onClick={clearRegion}
          >
            Whole recording
          </Button>
        )}
      </fieldset>
      <div>
        <Button
          look="link"
          title="Make a new clip starting where the playhead is — for a moment that was missed"
          onClick={addManual}
        >
          <IconPlus size={11} /> Add clip here
        </Button>
        {selected && (
          <span className="num" data-bounds>
            {selected.start.toFixed(1)}s – {selected.end.toFixed(1)}s
          </span>
        )}
      </div>
      {/* Last: they come when the clip's framing does, and would push the others away under the pointer. */}
      <ClipsKeyframeControls />
    </div>
  );
}
