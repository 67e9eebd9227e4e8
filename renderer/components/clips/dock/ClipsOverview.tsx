import type { PointerEvent } from 'react';
import { liveHighlightsOf } from '../../../lib/clips/highlights.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { useDock } from '../../timeline/dockContext.ts';
import { EdgeSlider } from '../../timeline/EdgeSlider.tsx';
import { usePressGesture } from '../../timeline/usePressGesture.ts';
import styles from './ClipsDock.module.css';

const LABELS = { start: 'Start of the stretch to analyse', end: 'End of the stretch to analyse' } as const;
type Edge = keyof typeof LABELS;

const clips = useClips.getState;

/** Moves one end of the search range; without a range the other end is that of the recording. */
export function moveSearchEdge(edge: Edge, sec: number, continuing = false): void {
  const { region, durationSec, setRegion } = clips();
  const { start, end } = region ?? { start: 0, end: durationSec };
  setRegion(edge === 'start' ? sec : start, edge === 'end' ? sec : end, continuing);
}

/** Every highlight as a mark over the whole recording, and the search range with its two handles. */
export function ClipsOverview() {
  const { durationSec } = useDock();
  const highlights = useClips((state) => state.highlights);
  const region = useClips((state) => state.region);
  const beginPress = usePressGesture();
  const range = region ?? { start: 0, end: durationSec };
  const percent = (sec: number): string => `${(sec / durationSec) * 100}%`;

  function drag(press: PointerEvent, edge: Edge): void {
    const { left, width } = press.currentTarget.parentElement!.getBoundingClientRect();
    const mark = clips().history;
    beginPress(press, {
      slop: 0,
      onMove: ({ clientX }) =>
        moveSearchEdge(edge, ((clientX - left) / width) * durationSec, clips().history !== mark),
      onEnd: () => clips().cancelClipsEdit(mark),
    });
  }

  return (
    <>
      {liveHighlightsOf(highlights).map(({ id, start, end, status }) => (
        <i
          key={id}
          className={styles.mark}
          data-status={status}
          style={{ left: percent(start), width: percent(end - start) }}
        />
      ))}
      {region && <i className={styles.shade} style={{ left: 0, width: percent(region.start) }} />}
      {region && <i className={styles.shade} style={{ left: percent(region.end), right: 0 }} />}
      {(['start', 'end'] as const).map((edge) => (
        <EdgeSlider
          key={edge}
          className={styles.handle}
          style={{ left: percent(range[edge]) }}
          data-set={region ? true : undefined}
          title={LABELS[edge]}
          aria-label={LABELS[edge]}
          sec={Math.round(range[edge])}
          range={[0, Math.round(durationSec)]}
          stepSec={1}
          onNudge={(deltaSec) => moveSearchEdge(edge, range[edge] + deltaSec)}
          onPointerDown={(press) => drag(press, edge)}
        />
      ))}
    </>
  );
}
