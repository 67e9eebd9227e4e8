/*
 * Holds the controls of the automatic cut: pace, wide shots, reaction shots and slow zoom, with a
 * legend of the cameras and a way back from manual edits. The controls keep no state of their own:
 * each shows a value of the multicam store and calls a setter there. The fieldset disables them
 * together while a run is busy, whereas the reset button stands outside it and goes by canReset
 * alone.
 */
import type { ReactNode } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { CutPace, SpeakerPart, WideFrequency } from '../../../shared/records/multicam.ts';
import { basename } from '../../lib/format/basename.ts';
import { paletteColor } from '../../lib/framing/speakerColors.ts';
import { hasMix } from '../../lib/multicam/mix/mix.ts';
import { unsureCount } from '../../lib/multicam/speakerTurns.ts';
import { isBusy } from '../../store/multicam/multicamState.ts';
import { useMulticam } from '../../store/multicam/useMulticam.ts';
import { Button } from '../controls/Button.tsx';
import { Group } from '../controls/Group.tsx';
import { Row } from '../controls/Row.tsx';
import { Segmented } from '../controls/Segmented.tsx';
import { Toggle } from '../controls/Toggle.tsx';
import styles from './MulticamStyle.module.css';

/**
 * The key is what the store receives, the label what is read. The type refuses an unknown pace but
 * doesn't notice one left out of the list.
 */
const PACES: readonly { key: CutPace; label: string }[] = [
  { key: 'slow', label: 'Slow' },
  { key: 'normal', label: 'Normal' },
  { key: 'fast', label: 'Fast' },
];

/**
 * Keys and labels differ here: "Never" stores 'off'. Rewording a label changes nothing that is
 * stored.
 */
const WIDE_SHOTS: readonly { key: WideFrequency; label: string }[] = [
  { key: 'off', label: 'Never' },
  { key: 'rare', label: 'Rare' },
  { key: 'normal', label: 'Normal' },
  { key: 'often', label: 'Often' },
];

/**
 * The second sentence appears only when there is doubt: with 2 unsure parts it asks to check 2
 * part(s), with 0 the note ends after its first sentence.
 */
function speakerNote(parts: readonly SpeakerPart[]): string {
  const unsure = unsureCount(parts);
  return `Cut by who’s talking.${unsure > 0 ? ` Not sure who’s who in ${unsure} part(s) — check the transcript.` : ''}`;
}

/**
 * The caption is plain text and not tied to the control, which is why each control inside also
 * gets a label of its own.
 */
const Choice = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className={styles.choice}>
    <span>{label}</span>
    {children}
  </div>
);

/** How the automatic cut is made. After an analysis, a change makes the cut again by itself. */
export function MulticamStyle() {
  // The selector builds a new object each time, so useShallow has to compare its fields; without
  // it every change in the store would look like a new result. Before an analysis parts is
  // undefined, which hides the speaker note just as an empty list does.
  const { cameras, cutPace, wideFrequency, reactions, slowZoom, parts, edits, canReset, busy } = useMulticam(
    useShallow((state) => ({
      cameras: state.cameras,
      cutPace: state.cutPace,
      wideFrequency: state.wideFrequency,
      reactions: state.reactions,
      slowZoom: state.slowZoom,
      parts: state.analysis?.speakerParts,
      edits: state.overrides.length,
      canReset: hasMix(state),
      busy: isBusy(state),
    })),
  );
  // Setters are handed over detached from the store object, so they must not rely on "this".
  // resetMix is called with the click event, which any parameter added to it would receive.
  const store = useMulticam.getState();
  return (
    <div className={styles.panel}>
      <fieldset className={styles.controls} disabled={busy} aria-label="Automatic cut">
        <Choice label="Pace">
          <Segmented fill label="Pace" segments={PACES} value={cutPace} onPick={store.setCutPace} />
        </Choice>
        <Choice label="Wide shots">
          <Segmented
            fill
            label="Wide shots"
            segments={WIDE_SHOTS}
            value={wideFrequency}
            onPick={store.setWideFrequency}
          />
        </Choice>
        <div>
          <Row
            label={
              <>
                Reaction shots <small>Beta</small>
              </>
            }
            title="Cuts to whoever is listening on laughs and big reactions. Check the result — this one is still rough."
          >
            <Toggle label="Reaction shots" on={reactions} onClick={() => store.setReactions(!reactions)} />
          </Row>
          <Row
            label="Slow zoom"
            title="Each shot drifts slowly closer to whoever is talking, then starts over from wide on the next cut."
          >
            <Toggle label="Slow zoom" on={slowZoom} onClick={() => store.setSlowZoom(!slowZoom)} />
          </Row>
        </div>
        {!!parts?.length && <p>{speakerNote(parts)}</p>}
      </fieldset>
      {cameras.length > 0 && (
        <div className={styles.legend}>
          <Group label="Cameras">
            <ol>
              {cameras.map((path, index) => (
                <li key={path} title={path}>
                  <i style={{ background: paletteColor(index) }} />
                  <span>{basename(path)}</span>
                </li>
              ))}
            </ol>
          </Group>
          {edits > 0 && (
            <p className="num">
              {edits} manual {edits === 1 ? 'edit' : 'edits'}
            </p>
          )}
          <Button
            look="link"
            title="Throw away every switch you made by hand and go back to the automatic cut. You can undo this."
            disabled={!canReset}
            onClick={store.resetMix}
          >
            Back to the automatic cut
          </Button>
        </div>
      )}
    </div>
  );
}
