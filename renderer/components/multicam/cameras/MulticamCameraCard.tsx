import { type CSSProperties, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { MULTICAM_MIN_CAMERAS, MULTICAM_MIN_SYNC_CONFIDENCE } from '../../../../shared/multicam/limits.ts';
import { basename } from '../../../lib/format/basename.ts';
import { paletteColor } from '../../../lib/framing/speakerColors.ts';
import {
  canNudge,
  clockPlacedLine,
  clockPlacedOnly,
  soundCovers,
} from '../../../lib/multicam/rig/cameraChecks.ts';
import {
  heardIndex,
  isBusy,
  type MulticamState,
  resolvedWide,
  soundChoice,
} from '../../../store/multicam/multicamState.ts';
import {
  askForSoundCamera,
  askToAddFiles,
  askToRemoveCamera,
  askToRemoveFile,
} from '../../../store/multicam/rigQuestions.ts';
import { useMulticam } from '../../../store/multicam/useMulticam.ts';
import { Button } from '../../controls/Button.tsx';
import field from '../../controls/field.module.css';
import { IconSound, IconX } from '../../controls/Icons.tsx';
import { DropTile } from '../../files/DropTile.tsx';
import { useFirstFrame } from '../../files/useFirstFrame.ts';
import styles from './Cameras.module.css';
import { MulticamFileRow } from './MulticamFileRow.tsx';

/** The offset is added to the master's time: a larger one shows the camera's later footage, and so its picture earlier. */
const NUDGES = [
  { seconds: -0.1, label: '-100ms', title: 'Shift this camera 100ms later' },
  { seconds: 0.1, label: '+100ms', title: 'Shift this camera 100ms earlier' },
];

const UNCERTAIN =
  'Audio sync for this camera is uncertain. Check it lines up in the mixer; nudge until it does.';

/** Not true of the sound camera, which is always in step with itself. */
const LEFT_OUT =
  "The automatic cut leaves out what isn't in step, unless you pick this camera for a speaker or as the wide one.";

const fmtOffset = (seconds: number): string =>
  `${seconds > -0.005 ? '+' : '-'}${Math.abs(seconds).toFixed(2)}s`;

function soundButton(state: MulticamState, index: number): { title: string; disabled: boolean } {
  const { analysis, cameraDurations } = state;
  const camera = analysis?.cameras[index];
  const covers = !camera || soundCovers(camera, analysis.masterSpan, cameraDurations[camera.path] ?? 0);
  const choice = soundChoice(state);
  const disabled = choice === 'busy' || choice === 'unavailable' || !covers;
  if (heardIndex(state) === index) return { disabled, title: "This camera's sound is used" };
  if (choice === 'unavailable') return { disabled, title: 'Choose the sound once the analysis finishes' };
  return {
    disabled,
    title: covers ? "Use this camera's sound" : "This camera doesn't cover the whole recording",
  };
}

interface MulticamCameraCardProps {
  index: number;
  /** Lead first. */
  files: readonly string[];
  /** Gets the answer to a change of the rig: its refusal, or null. */
  onAnswer(error: string | null): void;
}

export function MulticamCameraCard({ index, files, onAnswer }: MulticamCameraCardProps) {
  const lead = files[0]!;
  const { camera, count, isWide, isSound, busy, nudgeLocked } = useMulticam(
    useShallow((state) => ({
      camera: state.analysis?.cameras[index],
      count: state.cameras.length,
      isWide: resolvedWide(state) === index,
      isSound: heardIndex(state) === index,
      busy: isBusy(state),
      nudgeLocked: state.quietRun || state.launching,
    })),
  );
  const sound = useMulticam(useShallow((state) => soundButton(state, index)));
  const frame = useFirstFrame(camera?.proxyPath ?? lead);
  const [removing, setRemoving] = useState(false);
  const { setWideIndex, nudgeCamera } = useMulticam.getState();
  const isUncertain = !!camera && camera.syncConfidence < MULTICAM_MIN_SYNC_CONFIDENCE;
  const clockPlaced = clockPlacedOnly(camera);

  async function remove(): Promise<void> {
    setRemoving(true);
    onAnswer(await askToRemoveCamera(lead, () => setRemoving(false)));
  }

  return (
    <li
      className={styles.card}
      style={{ '--camera': paletteColor(index) } as CSSProperties}
      data-uncertain={isUncertain || undefined}
    >
      <div className={styles.head}>
        <span className={styles.picture}>
          {frame && <img src={frame} alt="" draggable={false} />}
          <b className="num">{index + 1}</b>
        </span>
        <span className={styles.tools}>
          <span className={styles.name} title={lead}>
            {files.length > 1 ? `${files.length} files` : basename(lead)}
          </span>
          {count > MULTICAM_MIN_CAMERAS && (
            <Button
              look="icon"
              aria-label={`Remove camera ${index + 1}, ${basename(lead)}`}
              aria-busy={removing}
              title="Remove this camera"
              disabled={busy || removing}
              onClick={remove}
            >
              <IconX size={12} />
            </Button>
          )}
        </span>
        <span className={styles.tools}>
          <label
            className={field.check}
            title="The wide shows everyone. It is what the cut falls back to when nobody is clearly talking, during cross-talk, and for breathers."
          >
            <input
              type="radio"
              name="wide-camera"
              checked={isWide}
              disabled={busy}
              onChange={() => setWideIndex(index)}
            />
            Wide
          </label>
          {count >= MULTICAM_MIN_CAMERAS && (
            <Button
              look="icon"
              aria-label={`Use camera ${index + 1}'s sound`}
              aria-pressed={isSound}
              {...sound}
              onClick={() => void askForSoundCamera(lead)}
            >
              <IconSound size={14} />
            </Button>
          )}
        </span>
      </div>
      {camera && (
        <div className={styles.sync} data-steps>
          <span className="num">{fmtOffset(camera.offsetSec)}</span>
          {canNudge(camera, isSound) &&
            NUDGES.map(({ seconds, label, title }) => (
              <Button
                key={label}
                title={title}
                disabled={busy || nudgeLocked}
                onClick={() => void nudgeCamera(index, seconds)}
              >
                {label}
              </Button>
            ))}
        </div>
      )}
      {files.length > 1 && (
        <ol>
          {files.map((path) => (
            <MulticamFileRow
              key={path}
              path={path}
              busy={busy}
              onRemove={() => askToRemoveFile(lead, path).then(onAnswer)}
            />
          ))}
        </ol>
      )}
      {!busy && (
        <DropTile
          size="row"
          label="Add files"
          title="Drop more files from this camera, or click to choose them"
          onPaths={(paths) => askToAddFiles(lead, paths).then(onAnswer)}
        />
      )}
      {isUncertain && (
        <p role="alert" className={styles.warning}>
          {clockPlaced ? clockPlacedLine(clockPlaced) : UNCERTAIN} {!isSound && LEFT_OUT}
        </p>
      )}
    </li>
  );
}
