/*
 * Fills the action bar of multi-cam. Without a cut the main button starts the analysis, and
 * useAnalysisPrice keeps the offer behind it fresh; with a cut it makes the clips, and a second
 * button exports the whole episode. Everything shown is derived from the multicam store, and
 * failures of making clips or an episode end in reportMulticamFailure.
 */
import { useEffect } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { lumvex } from '../../../bridge/client.ts';
import { videoName } from '../../../shared/job/outputPaths.ts';
import { MULTICAM_MIN_CAMERAS } from '../../../shared/multicam/limits.ts';
import { defaultOutputPath, stem } from '../../lib/exports/outputPaths.ts';
import { basename } from '../../lib/format/basename.ts';
import { useAuth } from '../../store/account/useAuth.ts';
import { multicamAction, pressAnalyse } from '../../store/multicam/multicamAction.ts';
import { hasShots, isBusy, restylePending } from '../../store/multicam/multicamState.ts';
import { reportMulticamFailure, useMulticam } from '../../store/multicam/useMulticam.ts';
import { ActionBar } from '../actions/ActionBar.tsx';
import { Button } from '../controls/Button.tsx';

/** Cameras are often dropped one after another: the price waits for the last. */
const PRICE_WAIT_MS = 250;

/**
 * For handlers and timers: they read the state of the moment they run, not that of the last
 * render.
 */
const store = useMulticam.getState;
const refreshOffer = () => void store().refreshOffer();

/** Keeps the price of the next analysis up to date while there is no cut. */
function useAnalysisPrice(): void {
  // The flag comes first, then the values whose change asks for a new price. useShallow compares
  // them one by one, as the array itself is new each time.
  const [isWanted, ...inputs] = useMulticam(
    useShallow((state) => [
      !hasShots(state) && !state.launching && !isBusy(state) && state.cameras.length >= MULTICAM_MIN_CAMERAS,
      state.cameras,
      state.extraFiles,
      state.analysis,
      state.quoteVersion,
    ]),
  );
  // The inputs serve only as dependencies: each change clears the running timer. Cameras added at
  // 0, 100 and 200 ms lead to one request, at 450 ms.
  useEffect(() => {
    if (!isWanted) return;
    const timer = setTimeout(refreshOffer, PRICE_WAIT_MS);
    return () => clearTimeout(timer);
  }, [isWanted, ...inputs]);

  // Only null means that nothing is missing; any other value, even an empty one, counts.
  const awaitsDrive = useMulticam(({ offer }) => !!offer && (offer.missing !== null || !!offer.unreadable));
  useEffect(() => {
    if (!isWanted || !awaitsDrive) return;
    // Coming back to the window asks again, without the wait.
    window.addEventListener('focus', refreshOffer);
    return () => window.removeEventListener('focus', refreshOffer);
  }, [isWanted, awaitsDrive]);
}

async function exportEpisode(): Promise<void> {
  // Asked first, so that a refused cut never opens the save dialog.
  if (store().refuseEmptyCut()) return;
  // Named after the first camera: "talk.mp4" gives "talk-episode", and no camera at all gives
  // "multicam-episode".
  const name = videoName(`${stem(basename(store().cameras[0] ?? 'multicam'))}-episode`);
  const saveTo = await lumvex().pickSavePath(defaultOutputPath(await lumvex().outputDir(), name));
  // Without a chosen path nothing is made.
  if (saveTo) await store().makeEpisode({ saveTo });
}

export function MulticamActions() {
  useAnalysisPrice();
  const balance = useAuth((state) => state.balance);
  const action = useMulticam(useShallow((state) => multicamAction(state, balance)));
  const isReady = useMulticam(hasShots);
  const canExport = useMulticam(
    (state) => !state.launching && !isBusy(state) && !restylePending(state) && !state.exporting,
  );
  const buildingPreviews = useMulticam((state) => state.buildingPreviews);
  const measuringPress = useMulticam((state) => state.measuringPress);
  // cancelRun serves both buttons below, stopping the previews as well as a press that is still
  // measuring.
  const { cancelRun, makeEpisode } = store();
  return (
    <ActionBar
      action={action}
      onPress={() => (isReady ? makeEpisode('clips').catch(reportMulticamFailure) : pressAnalyse(action))}
    >
      {buildingPreviews && (
        <Button
          title="Stop making the previews. The cut stays; a camera with no preview can be rebuilt from its tile"
          onClick={cancelRun}
        >
          Stop previews
        </Button>
      )}
      {measuringPress && (
        <Button title="Stop waiting and start nothing. Nothing has been charged" onClick={cancelRun}>
          Cancel
        </Button>
      )}
      {/* It couldn't be pressed then, and a narrow window has no room for three buttons. */}
      {isReady && !buildingPreviews && (
        <Button
          title="Saves the whole cut as one video"
          disabled={!canExport}
          onClick={() => exportEpisode().catch(reportMulticamFailure)}
        >
          Export episode
        </Button>
      )}
    </ActionBar>
  );
}
