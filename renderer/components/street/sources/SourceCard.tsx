/*
 * Shows one interview of the cut as a card with its poster, number, name and remove button. Below
 * the name come status lines on hearing, face scan, framing and added people, each drawn only when
 * there is a note for it. The notes are worked out from several stores by helper functions, and a
 * line can carry a button that starts the matching store action again.
 */
import type { StreetSource } from '../../../lib/street/cut/records.ts';
import { peopleFound } from '../../../lib/street/framing/addedPeople.ts';
import { relistenHint } from '../../../lib/street/hearing.ts';
import {
  addedPersonNote,
  framingNote,
  hearingNote,
  relistenNote,
  type SourceNote,
  scanNote,
  unsavedNote,
} from '../../../lib/street/sourceNotes.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { useFaceScan } from '../../../store/street/useFaceScan.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import {
  useEngineFraming,
  useFollows,
  useSourceId,
  useStreetFraming,
} from '../../../store/street/useStreetPeople.ts';
import { Button } from '../../controls/Button.tsx';
import { IconX } from '../../controls/Icons.tsx';
import { useFirstFrame } from '../../files/useFirstFrame.ts';
import styles from './SourceCard.module.css';

const street = useStreet.getState;

interface LineProps {
  note: SourceNote | null;
  /** Offered after a failure, or always when it has a `retryLabel`. */
  onRetry?(): unknown;
  retryLabel?: string;
}

/**
 * A null note draws nothing, so callers can pass a helper's result straight in. A label makes the
 * button show even without a failure, and replaces "Try again".
 */
const Line = ({ note, onRetry, retryLabel }: LineProps) =>
  note && (
    <p className={styles.line} role={note.failed && 'alert'} data-failed={note.failed}>
      {note.text}{' '}
      {onRetry && (note.failed || retryLabel) && (
        <Button look="link" onClick={() => void onRetry()}>
          {retryLabel ?? 'Try again'}
        </Button>
      )}
    </p>
  );

function SourceLines({ source, isFirst }: { source: StreetSource; isFirst: boolean }) {
  const { id, speakers } = source;
  const people = useStreet((state) => state.people);
  const whoTalks = useStreet((state) => state.whoTalks);
  const peopleCount = useEditor((state) => state.peopleCount);
  const scanned = scanNote(useFaceScan(({ bySource }) => bySource[id]));
  // The empty object stands in while this interview has no framing, leaving `doc` and `draft`
  // undefined.
  const { doc, draft } = useStreetFraming(id) ?? {};
  const framed = framingNote(useEngineFraming(id)?.status, peopleFound(doc, draft, speakers.added));
  const follows = useFollows(id);
  // No advice is given while transcription is still running. Otherwise the hint is the number of
  // people to listen for, shown in the button's label, and null hides the line.
  const voices =
    source.status === 'transcribing'
      ? null
      : relistenHint(speakers, peopleCount, source.speakerHint, whoTalks);
  // Goes from the track to the person bound to that face and then to their name. A track with no
  // person, or one who is no longer listed, becomes "them", which still reads well in a sentence.
  const nameOn = (track: number) =>
    people.find((person) => person.id === speakers.faces[track])?.name ?? 'them';
  return (
    <>
      <Line note={hearingNote(source)} onRetry={() => street().transcribeAll([id])} />
      <Line note={scanned} onRetry={() => street().rescanFaces(id)} />
      {voices !== null && (
        <Line
          note={relistenNote(!!source.relistenFailed)}
          retryLabel={`Re-listen with ${voices} people`}
          onRetry={() => street().relisten(id)}
        />
      )}
      {source.provider === 'whisper' && (
        <Line note={{ text: 'No voices detected — click a person as they talk' }} />
      )}
      {/* While the scan and the framing both look for faces, saying it once is enough. */}
      {framed?.text !== scanned?.text && <Line note={framed} onRetry={() => street().ensureFraming(id)} />}
      {speakers.added?.map(({ track }) => (
        <Line
          key={track}
          note={addedPersonNote(follows(track)?.status, nameOn(track))}
          onRetry={() => street().refollowAddedPerson(id, track)}
        />
      ))}
      {source.hashFailed && <Line note={unsavedNote(isFirst)} />}
    </>
  );
}

interface SourceCardProps {
  index: number;
  source: StreetSource;
  onRemove(): void;
}

/**
 * `index` counts from zero: the badge shows one more, and zero marks the first interview for the
 * note about unsaved work.
 */
export function SourceCard({ index, source, onRemove }: SourceCardProps) {
  const poster = useFirstFrame(source.path);
  // Compares with the interview currently in view, so the list can mark its card.
  const isShown = useSourceId() === source.id;
  return (
    <li
      className={styles.card}
      data-shown={isShown || undefined}
      data-failed={source.status === 'error' || undefined}
    >
      <span className={styles.poster}>
        {poster && <img src={poster} alt="" draggable={false} />}
        <b className="num">{index + 1}</b>
      </span>
      <div className={styles.text}>
        <p className={styles.name} title={source.path}>
          {source.name}
        </p>
        <SourceLines source={source} isFirst={index === 0} />
      </div>
      <Button
        look="icon"
        aria-label={`Remove ${source.name}`}
        title="Take this interview out of the cut"
        onClick={onRemove}
      >
        <IconX size={12} />
      </Button>
    </li>
  );
}
