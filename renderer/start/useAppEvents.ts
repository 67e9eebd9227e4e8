import { useEffect, useState } from 'react';
import { lumvex } from '../../bridge/client.ts';
import { DEMO_USER_EMAIL } from '../../shared/account/demoUser.ts';
import { ERROR_CODES } from '../../shared/errors/catalogue.ts';
import { DEMO_PROFILE } from '../lib/account/demoProfile.ts';
import { SERVER_SLOW } from '../lib/account/serverTrouble.ts';
import { onEmailUnverified, onSessionLost } from '../lib/api/request.ts';
import { flushBriefly } from '../lib/flush/flushRegistry.ts';
import { routeRunEvent } from '../lib/runs/routeRunEvent.ts';
import { refreshBalanceOnReturn } from '../store/account/balanceOnReturn.ts';
import { readUntilServerIsBack } from '../store/account/readUntilServerIsBack.ts';
import {
  markEmailUnverified,
  refreshBalanceOnSettle,
  SIGNED_OUT,
  setAccountDoor,
  useAuth,
  writeProfileNow,
} from '../store/account/useAuth.ts';
import { useVocabulary } from '../store/account/useVocabulary.ts';
import { useClips } from '../store/clips/useClips.ts';
import { useEditor } from '../store/editor/useEditor.ts';
import { useMulticam } from '../store/multicam/useMulticam.ts';
import { mayChangeAccount } from '../store/projects/replaceWork.ts';
import { recoverOpenJobs } from '../store/runs/recoverOpenJobs.ts';
import { showToast } from '../store/shell/toast.ts';
import { useScreen } from '../store/shell/useScreen.ts';
import { RUN_ROUTES } from './runRoutes.ts';

/** A server that takes longer to say who is signed in leaves the window to the sign-in screen. */
const PROFILE_PATIENCE_MS = 1500;

/** Who is signed in when the page starts. */
async function readFirstProfile(): Promise<void> {
  const demoKey = await lumvex()
    .getDemoKey()
    .catch(() => '');
  await useAuth.getState().refresh();
  if (!useAuth.getState().user && demoKey) writeProfileNow(DEMO_PROFILE);
}

function onLostSession(): void {
  const { user } = useAuth.getState();
  if (!user || user.email === DEMO_USER_EMAIL) return;
  writeProfileNow(SIGNED_OUT);
  useScreen.getState().show('editor');
  showToast(ERROR_CODES['LMX-AUTH-1003'].message, { tone: 'warn' });
}

/** Every account has saved styles of its own. */
const loadStylesOnSignIn = (): (() => void) =>
  useAuth.subscribe((state, before) => {
    if (state.user?.id !== before.user?.id) void useEditor.getState().loadPresets();
  });

/** A new page for whoever signs in after somebody else: no store keeps anything of the one before. */
function startAnewForOthers(): void {
  let last: string | null = null;
  let change: Promise<boolean> | null = null;
  async function changeAccount(): Promise<boolean> {
    if (!(await mayChangeAccount())) return false;
    await flushBriefly();
    location.reload();
    return new Promise(() => {});
  }
  setAccountDoor(async ({ id }) => {
    last ??= id;
    if (id === last) return true;
    // A run that ends meanwhile reads the profile, too.
    change ??= changeAccount().finally(() => {
      change = null;
    });
    return change;
  });
}

/** Connects the host's events and the backend client's signals to the stores that own them, in this order. */
function installAppEvents(onProfile: () => void): () => void {
  const patience = setTimeout(() => {
    useAuth.setState({ trouble: SERVER_SLOW });
    onProfile();
  }, PROFILE_PATIENCE_MS);
  void readFirstProfile().then(() => {
    clearTimeout(patience);
    onProfile();
  });
  useVocabulary.getState().load();
  startAnewForOthers();
  const stops = [
    lumvex().onAuthCompleted((ok) => void useAuth.getState().completeGoogleSignIn(ok)),
    refreshBalanceOnSettle(),
    refreshBalanceOnReturn(),
    readUntilServerIsBack(),
    // It may have been the analysis of the cameras on screen.
    recoverOpenJobs(useClips.getState().recoverSearch, () => void useMulticam.getState().restoreAnalysis()),
    onSessionLost(onLostSession),
    onEmailUnverified(markEmailUnverified),
    loadStylesOnSignIn(),
    lumvex().onProgress((event) => routeRunEvent(event, RUN_ROUTES)),
  ];
  return () => {
    clearTimeout(patience);
    for (const stop of stops) stop();
  };
}

/** Answers whether it is known by now if somebody is signed in. */
export function useAppEvents(): boolean {
  const [isKnown, setKnown] = useState(false);
  useEffect(() => installAppEvents(() => setKnown(true)), []);
  return isKnown;
}
