import { useEffect, useId, useState } from 'react';
import { NICHE_MAX } from '../../../../shared/clips/clipsLimits.ts';
import { clipTitleAsk, takeClipTitleAsk } from '../../../lib/clips/clipTitleAsk.ts';
import { byScore, withStatus } from '../../../lib/clips/highlights.ts';
import { commitOpenEditor } from '../../../lib/transcript/commitOpenEditor.ts';
import { listedHighlights } from '../../../store/clips/selectors.ts';
import { useClips } from '../../../store/clips/useClips.ts';
import { useAsk } from '../../../store/shell/useAsk.ts';
import { Button } from '../../controls/Button.tsx';
import { TextField } from '../../controls/TextField.tsx';
import { AllClipsRow } from './AllClipsRow.tsx';
import { ClipCard, LiveCard } from './ClipCard.tsx';
import styles from './ClipCards.module.css';

function NicheField({ disabled }: { disabled: boolean }) {
  const niche = useClips((state) => state.niche);
  const detected = useClips((state) => state.detectedNiche);
  const id = useId();
  return (
    <div
      className={styles.niche}
      title="Clips are picked for this niche and its audience. Leave it empty and Find clips works it out from the recording"
    >
      <label htmlFor={id}>Niche</label>
      <TextField
        id={id}
        value={niche}
        placeholder={detected?.text ?? 'Auto'}
        maxLength={NICHE_MAX}
        disabled={disabled}
        onChange={({ target }) => useClips.getState().setNiche(target.value)}
      />
    </div>
  );
}

/** The clip whose title is being edited; the timeline may ask for one too. */
function useRenaming() {
  const [renamingId, setRenamingId] = useState<string | null>(null);
  const asked = useAsk(clipTitleAsk);
  useEffect(() => {
    if (!asked) return;
    const ids = useClips.getState().highlights.map(({ id }) => id);
    const id = takeClipTitleAsk(asked, ids, performance.now());
    clipTitleAsk.clear();
    if (id === null) return;
    commitOpenEditor();
    setRenamingId(id);
  }, [asked]);
  return [renamingId, setRenamingId] as const;
}

/** The highlights of the recording, strongest first. */
export function ClipCards() {
  const highlights = useClips((state) => state.highlights);
  const showDeleted = useClips((state) => state.showDeleted);
  const interim = useClips((state) => state.liveHighlights);
  const hasSource = useClips(({ sourcePath }) => sourcePath !== null);
  const isSearching = useClips(({ analysis }) => analysis.status === 'running');
  const [renamingId, setRenamingId] = useRenaming();
  const listed = byScore(listedHighlights({ highlights, showDeleted }));
  const deleted = withStatus(highlights, 'deleted').length;
  return (
    <div className={styles.column}>
      {hasSource && <NicheField disabled={isSearching} />}
      <AllClipsRow />
      {listed.length === 0 && !isSearching ? (
        <p className={styles.empty}>
          {hasSource
            ? 'No clips yet — press Find clips, or add one yourself at the playhead.'
            : 'No recording open. Drop one on the centre panel and Find clips will fill this in.'}
        </p>
      ) : (
        // Interim cards hold no button, and the keys could not scroll them.
        <ul className={styles.cards} aria-label="Clips" tabIndex={listed.length === 0 ? 0 : undefined}>
          {byScore(interim).map((highlight) => (
            <LiveCard key={highlight.id} highlight={highlight} />
          ))}
          {listed.map((highlight) => (
            <ClipCard
              key={highlight.id}
              highlight={highlight}
              isRenaming={highlight.id === renamingId}
              onRename={setRenamingId}
            />
          ))}
        </ul>
      )}
      {deleted > 0 && (
        <Button
          look="link"
          title={showDeleted ? 'Hide deleted clips' : 'Show deleted clips'}
          onClick={() => useClips.getState().setShowDeleted(!showDeleted)}
        >
          {showDeleted ? 'Hide deleted' : `Show deleted (${deleted})`}
        </Button>
      )}
    </div>
  );
}
