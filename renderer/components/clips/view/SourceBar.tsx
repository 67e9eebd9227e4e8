import { lumvex } from '../../../../bridge/client.ts';
import { plural } from '../../../lib/format/plural.ts';
import { playClipsFrom } from '../../../store/clips/clipsPlayback.ts';
import { metadataOf, selectedOf } from '../../../store/clips/selectors.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { confirmAction } from '../../../store/shell/useConfirm.ts';
import { Button } from '../../controls/Button.tsx';
import { ScheduleButton } from '../../social/ScheduleButton.tsx';
import styles from './ClipsView.module.css';

const clips = useClips.getState;
const isSearching = (): boolean => clips().analysis.status === 'running';

async function changeVideo(): Promise<void> {
  const question = {
    title: 'Stop looking for clips?',
    body: 'You are part-way through finding clips in this recording. Opening a different one stops that search; the tokens it reserved are handed back, and the clips you have already found stay saved.',
    confirmLabel: 'Open another recording',
    cancelLabel: 'Keep looking',
    danger: true,
  };
  if (isSearching() && !(await confirmAction(question))) return;
  const path = await lumvex().pickVideo();
  if (path) await clips().openSource(path);
}

async function startOver(): Promise<void> {
  const count = clips().highlights.length;
  const question = {
    title: 'Start over?',
    body: isSearching()
      ? 'The search that is running now stops, and the clips found so far are thrown away. The tokens it reserved are handed back.'
      : `The ${plural(count, 'clip', 'clips')} found for this recording, and any trimming you have done, are thrown away.`,
    confirmLabel: 'Start over',
    cancelLabel: 'Keep working',
    danger: true,
  };
  if ((!isSearching() && count === 0) || (await confirmAction(question))) clips().reset();
}

function postContext() {
  const highlight = selectedOf(clips())!;
  return {
    clipId: highlight.id,
    title: highlight.title,
    transcript: metadataOf(clips(), highlight).transcript,
  };
}

/** The open recording's name, and the ways to leave it. */
export function SourceBar({ isDropTarget }: { isDropTarget: boolean }) {
  const sourceName = useClips((state) => state.sourceName);
  const sourcePath = useClips((state) => state.sourcePath);
  const hasSelection = useClips((state) => selectedOf(state) !== null);
  return (
    <header className={styles.bar}>
      <h2 title={sourcePath ?? undefined}>
        {isDropTarget ? 'Drop to open a different recording' : sourceName}
      </h2>
      <ScheduleButton
        title="Schedule this clip to auto-post to your connected accounts"
        context={hasSelection ? postContext : null}
      />
      <Button
        look="link"
        title="Play the selected clip again (or from the start)"
        onClick={() => playClipsFrom(selectedOf(clips())?.start ?? 0)}
      >
        Replay
      </Button>
      <Button
        look="link"
        title="Open a different recording. The clips you have found for this one stay saved"
        onClick={changeVideo}
      >
        Change video
      </Button>
      <Button
        look="link"
        data-danger
        title="Throw this session away and start from a new recording"
        onClick={startOver}
      >
        Start over
      </Button>
    </header>
  );
}
