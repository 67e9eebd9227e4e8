/*
 * Lays out the right column from independent cards, which take no props from the panel and read
 * what they need themselves. The panel watches one fact of its own, whether there are any sources,
 * and shows the cut group on that condition. The cut group sums up the timeline and offers to take
 * out the silences once words have arrived.
 */
import { cuttableFloor } from '../../../../shared/cuts/tighten.ts';
import { fmtDuration } from '../../../lib/format/fmtDuration.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { Button } from '../../controls/Button.tsx';
import { Group } from '../../controls/Group.tsx';
import { ClipsCaptionStyle } from '../../style/CaptionControls.tsx';
import { TitleLookGrid } from '../../style/cards/LookGrids.tsx';
import { PictureLookControls } from '../../style/PictureLookControls.tsx';
import { Panel } from '../../style/StylePanel.tsx';
import { StreetPeoplePanel } from '../people/StreetPeoplePanel.tsx';
import { StreetSetupCard } from '../setup/StreetSetupCard.tsx';
import { StreetFramingSettings } from './StreetFramingSettings.tsx';
import styles from './StreetPanel.module.css';
import { TextLookFold } from './TextLookFold.tsx';

/**
 * One piece reads "1 piece"; other counts, zero included, take the plural, as in "0 pieces".
 */
const cutSummary = (count: number, lengthSec: number): string =>
  `${count} ${count === 1 ? 'piece' : 'pieces'} · ${fmtDuration(lengthSec)}`;

/**
 * The element name passed to the fold picks its channels, its size label and the key its open
 * state is kept under.
 */
const StreetCaptions = () => (
  <>
    <Group label="Captions" title="Double-click a word on the video or in the transcript to fix it">
      <ClipsCaptionStyle />
    </Group>
    <TextLookFold el="caption" />
  </>
);

const StreetTitleLook = () => (
  <>
    <Group label="Title">
      <TitleLookGrid />
    </Group>
    <TextLookFold el="title" />
  </>
);

function CutGroup() {
  // The selector returns finished text, so the group re-renders when the wording changes and not
  // on every store update that leaves it the same.
  const summary = useStreet((state) => cutSummary(state.timeline.length, state.durationSec()));
  // One interview with words is enough to enable the button, even while others have none yet. With
  // no sources this is false.
  const hasWords = useStreet(({ sources }) => sources.some(({ words }) => words.length > 0));
  return (
    <Group label="Cut" action={<span className={`${styles.note} num`}>{summary}</span>}>
      <Button
        look="link"
        className={styles.link}
        disabled={!hasWords}
        title={
          hasWords
            ? `Take out every pause longer than ${cuttableFloor().toFixed(1)}s across every interview. Undo puts them back. To take out one, click its [Silence] in the transcript.`
            : 'Still listening to the interviews — the silences are read off the words.'
        }
        onClick={() => useStreet.getState().cutAllSilences()}
      >
        Remove every silence
      </Button>
    </Group>
  );
}

/** The right column: the video's setup, its people, the looks, the framing and the cut. */
export function StreetPanel() {
  // Compares down to a boolean, so adding a second source does not re-render the panel.
  const hasSources = useStreet(({ sources }) => sources.length > 0);
  return (
    <Panel>
      <StreetSetupCard />
      <StreetPeoplePanel />
      <hr />
      <StreetCaptions />
      <hr />
      <StreetTitleLook />
      <hr />
      <StreetFramingSettings />
      <hr />
      <PictureLookControls />
      {hasSources && (
        <>
          <hr />
          <CutGroup />
        </>
      )}
    </Panel>
  );
}
