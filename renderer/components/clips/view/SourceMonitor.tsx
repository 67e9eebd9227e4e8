import { framedPlayhead, lacksPlayhead } from '../../../store/clips/clipsPlayback.ts';
import { framedSec, selectedFramingKey } from '../../../store/clips/selectors.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { HINT } from '../../../store/shell/rememberedFlags.ts';
import { useVideoEl } from '../../../store/stage/useVideoEl.ts';
import { Button } from '../../controls/Button.tsx';
import { LayoutBoxes } from '../../framing/LayoutBoxes.tsx';
import styles from './ClipsView.module.css';
import { SourcePlayer } from './SourcePlayer.tsx';

/** The framing boxes of the selected highlight. */
const RoiOverlay = () => (
  <LayoutBoxes
    video={useVideoEl('clips')}
    layoutKey={useClips(selectedFramingKey)}
    playhead={useClips(framedSec)}
    getPlayhead={framedPlayhead}
    hintKey={HINT.clipsFraming}
    hintText="This box is what your 9:16 clip will show. It follows the face by itself — drag to move it, drag the corner to zoom."
  />
);

const NO_PREVIEW = 'This recording has no preview';
const PREVIEW_ENDS = 'The preview ends before this moment';

function ProxyNote({ plays }: { plays: boolean }) {
  const percent = useClips(({ proxyPct }) => (proxyPct === null ? null : Math.round(proxyPct * 100)));
  const problem = useClips(({ proxyProblem }) => proxyProblem);
  const video = useVideoEl('clips');
  const isBeyond = useClips(() => video !== null && lacksPlayhead(video));
  if (percent === null && plays && !isBeyond) return null;
  const place = { 'data-over-picture': plays || undefined, 'data-beyond': isBeyond || undefined };
  if (percent === null && problem)
    return (
      <p className={styles.note} role="status" {...place}>
        {problem}
        <Button look="link" onClick={useClips.getState().ensureProxy}>
          Try again
        </Button>
      </p>
    );
  const preparing = plays ? 'Preparing full preview…' : 'Preparing preview…';
  return (
    <p className={`${styles.note} num`} {...place}>
      {percent === null ? (
        `${isBeyond ? PREVIEW_ENDS : NO_PREVIEW} — review with the transcript and timeline; export still works.`
      ) : (
        <>
          {isBeyond ? 'Getting this moment ready to play…' : preparing} {percent}%
          <Button
            look="link"
            title="Stop preparing the preview. You can still review with the transcript and timeline"
            onClick={useClips.getState().cancelProxy}
          >
            Stop
          </Button>
        </>
      )}
    </p>
  );
}

const GoneNote = () => (
  <p className={styles.note} role="status">
    This video isn't where it was. Put it back, then try again.
    <Button look="link" onClick={useClips.getState().lookForSource}>
      Try again
    </Button>
  </p>
);

/** The recording as it was filmed, with the boxes that say what the vertical clip shows of it. */
export function SourceMonitor() {
  const mediaUrl = useClips((state) => state.mediaUrl);
  const isGone = useClips((state) => state.sourceGone);
  return (
    <div className={styles.monitor} data-monitor>
      {mediaUrl && <SourcePlayer url={mediaUrl} />}
      {mediaUrl && <RoiOverlay />}
      {isGone ? <GoneNote /> : <ProxyNote plays={mediaUrl !== null} />}
    </div>
  );
}
