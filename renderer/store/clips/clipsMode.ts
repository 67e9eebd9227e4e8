import { splitRefusalReason } from '../../lib/clips/highlightBounds.ts';
import { registerFlush } from '../../lib/flush/flushRegistry.ts';
import { type ClipsKeys, installModeActions } from '../../lib/modes/modeActions.ts';
import { registerUndoDomain } from '../../lib/undo/undoRouter.ts';
import { useSourceCorrections } from '../captions/useSourceCorrections.ts';
import { installLayoutUndo } from '../framing/layoutUndo.ts';
import { setUnpaidSource } from '../runs/paidTranscripts.ts';
import { isSavedChange } from './autosave.ts';
import { clipsPlayback, clipsPlayhead } from './clipsPlayback.ts';
import { releaseBeforeOtherSource } from './clipsProject.ts';
import { clipsSteps } from './clipsSteps.ts';
import { askExportLanes } from './exportLanes.ts';
import { installFramingReactions } from './framingReactions.ts';
import { highlightById, selectedOf } from './selectors.ts';
import { useClips } from './useClips.ts';
import { vocabularySteps } from './vocabularySteps.ts';

const clips = useClips.getState;

const clipsSplitKeys = (): ClipsKeys => ({
  selectedId: selectedOf(clips())?.id ?? null,
  playhead: clipsPlayhead(),
  split: clips().splitHighlightAt,
  approve: clips().approve,
  refusalReason(id, atSec) {
    const highlight = highlightById(clips(), id);
    return highlight ? splitRefusalReason(highlight.start, highlight.end, atSec) : null;
  },
});

/** A clip that was sent to Edit shows, and takes, the word fixes of its recording. */
const publishCorrections = (): (() => void) =>
  useClips.subscribe(({ sourcePath: path, words, wordEdits: { overrides }, correctWord }, before) => {
    if (path === before.sourcePath && words === before.words && overrides === before.wordEdits.overrides)
      return;
    useSourceCorrections.setState({ source: path ? { path, words, overrides, correctWord } : null });
  });

function unpaidSource(path: string): (() => void) | null {
  const { transcriptUnpaid, sourcePath, hash, transcriptPaidFor } = clips();
  return transcriptUnpaid && sourcePath === path ? () => transcriptPaidFor(path, hash) : null;
}

/** Connects Clips to the undo, the keys, the timeline and the saving that all modes share. */
export function installClipsMode(): void {
  registerUndoDomain('clips', clipsSteps(useClips.setState, clips));
  registerUndoDomain('clips', vocabularySteps.domain);
  installLayoutUndo('clips');
  registerFlush('clips', clips().flushNow);
  clips().setBeforeSourceChange(releaseBeforeOtherSource);
  installFramingReactions();
  useClips.subscribe((state, before) => {
    if (isSavedChange(state, before)) state.persist();
  });
  publishCorrections();
  setUnpaidSource(unpaidSource);
  installModeActions('clips', {
    ...clipsPlayback,
    keys: () => ({ clipsSplit: clipsSplitKeys() }),
    missing: () => (clips().sourcePath ? null : 'Drop a recording first'),
  });
  void askExportLanes();
}
