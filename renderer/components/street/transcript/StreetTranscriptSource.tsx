/*
 * Renders one interview's transcript and ties it to the shared street playback. Word times belong
 * to the interview's own recording while the playhead runs along the assembled cut, so each
 * crossing between them goes through the current pieces: playhead to source time for the panel,
 * source time back to playhead for a seek. Speaker turns are derived from the words and serve both
 * the labels and the click that asks who is talking.
 */
import { memo, useCallback, useMemo } from 'react';
import { masterToSource, sourceToMaster } from '../../../lib/street/cut/assemble.ts';
import type { StreetSource } from '../../../lib/street/cut/records.ts';
import { themeForTurn } from '../../../lib/street/people/themes.ts';
import { isUnsure, personAtWord } from '../../../lib/street/turns/speakerTurns.ts';
import { turnsFor } from '../../../lib/street/turns/whoTalks.ts';
import type { SpeakerOf } from '../../../lib/transcript/paragraphs.ts';
import { streetPlayback } from '../../../store/street/streetPlayback.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { useStreetPieces } from '../../../store/street/useStreetPieces.ts';
import { TranscriptPanel } from '../../transcript/TranscriptPanel.tsx';
import { askWhoTalks } from '../people/openWhoRow.tsx';
import styles from './StreetTranscript.module.css';

function Words({ source }: { source: StreetSource }) {
  const { id, words, edits, speakers } = source;
  const pieces = useStreetPieces();
  const people = useStreet((state) => state.people);
  const whoTalks = useStreet((state) => state.whoTalks);
  const { setPlayhead, setWordEdits } = useStreet.getState();
  const turns = useMemo(() => turnsFor({ words, speakers }, whoTalks), [words, speakers, whoTalks]);
  // Memoised so that the panel gets the same object until the interview's id changes.
  const askBox = useMemo(() => ({ step: 'street' as const, box: id }), [id]);

  const speakerOf = useCallback<SpeakerOf>(
    (index) => {
      // An index past the last word gives undefined, and so no speaker.
      const turn = words[index] && personAtWord(turns, words[index]);
      return turn && { turnId: turn.id, ...themeForTurn(turn, people), low: isUnsure(turn) };
    },
    [words, turns, people],
  );
  const wordTimeAt = useCallback(
    (masterSec: number) => {
      const found = masterToSource(pieces, masterSec);
      // When the playhead stands in another interview, or maps to no source moment, -1 is returned
      // instead of a time.
      return found?.sourceId === id ? found.sourceSec : -1;
    },
    [pieces, id],
  );

  return (
    <TranscriptPanel
      words={words}
      edits={edits}
      onEdits={(next) => setWordEdits(id, next)}
      playback={streetPlayback}
      wordTimeAt={wordTimeAt}
      onSeek={(sourceSec) => {
        const masterSec = sourceToMaster(pieces, id, sourceSec);
        // Compared with null because 0, the very start of the cut, is a valid target; a word with
        // no place in the cut leaves the playhead alone.
        if (masterSec !== null) setPlayhead(masterSec);
      }}
      askBox={askBox}
      speakerOf={speakerOf}
      onSpeakerClick={(turnId, chip) => {
        // The panel hands back only the turn's id, so the turn is looked up again in the current
        // list; an id no longer there does nothing. With the chip's bottom at 200, the question
        // opens at y 204.
        const turn = turns.find((one) => one.id === turnId);
        if (turn) askWhoTalks({ x: chip.left, y: chip.bottom + 4 }, id, turn, true);
      }}
    />
  );
}

/** One interview's words under its name. */
export const StreetTranscriptSource = memo(function StreetTranscriptSource({
  source,
}: {
  source: StreetSource;
}) {
  const { name, status, words } = source;
  return (
    <section className={styles.source}>
      <h3>
        <span title={name}>{name}</span>
        {status === 'partial' && <small>first 10 min</small>}
      </h3>
      {words.length > 0 ? (
        <Words source={source} />
      ) : (
        <p className={styles.unheard}>
          {status === 'error' ? 'Couldn’t hear this one.' : 'Nothing heard yet.'}
        </p>
      )}
    </section>
  );
});
