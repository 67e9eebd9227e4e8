/*
 * Chooses what stands in the transcript column: a prompt to add interviews, progress, the words
 * themselves, or a failure message. Interviews and their state come from the street store;
 * face-scan progress comes from a second store and only feeds the progress checklist.
 */
import { streetPct, streetRows } from '../../../lib/street/hearingProgress.ts';
import { useFaceScan } from '../../../store/street/useFaceScan.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { StageChecklist } from '../../status/StageChecklist.tsx';
import { TranscriptEmpty } from '../../transcript/TranscriptEmpty.tsx';
import styles from './StreetTranscript.module.css';
import { StreetTranscriptSource } from './StreetTranscriptSource.tsx';

function HearingProgress() {
  const sources = useStreet((state) => state.sources);
  const bySource = useFaceScan((state) => state.bySource);
  // An interview with no scan entry adds nothing here, so this list can be shorter than the list
  // of interviews.
  const scans = sources
    .flatMap(({ id }) => bySource[id] ?? [])
    .map(({ status, pct }) => ({ running: status === 'scanning', pct }));
  return (
    <div className={styles.progress}>
      <StageChecklist
        title="Listening to the interviews"
        rows={streetRows(sources, scans)}
        pct={streetPct(sources, scans)}
      />
    </div>
  );
}

/** What everyone said: the interviews one below the other. */
export function StreetTranscript() {
  const sources = useStreet((state) => state.sources);
  if (sources.length === 0)
    return <TranscriptEmpty text="Drop your interviews to read what everyone said." />;
  // Tested before the transcribing state, so one interview with words is enough to replace the
  // progress view while others are still being transcribed.
  if (sources.some(({ words }) => words.length > 0))
    return (
      <div className={styles.column}>
        {sources.map((source) => (
          <StreetTranscriptSource key={source.id} source={source} />
        ))}
      </div>
    );
  if (sources.some(({ status }) => status === 'transcribing')) return <HearingProgress />;
  return <TranscriptEmpty text="Couldn’t hear these yet — try again from the interview list." />;
}
