import { create } from 'zustand';
import { lumvex } from '../../../bridge/client.ts';
import { isAppError } from '../../../shared/errors/appError.ts';
import { serverTrouble, triesUsedUp } from '../../lib/account/serverTrouble.ts';
import { api, type Profile } from '../../lib/api/api.ts';

interface AuthUser {
  id: string;
  email: string;
  name: string;
}

interface AuthProfile {
  user: AuthUser | null;
  balance: number;
  plan: string | null;
  subscriptionStatus: string | null;
  /** A newer read than the one shown has failed. */
  stale: boolean;
  socialScheduling: boolean;
  canUseAi: boolean;
}

type ReadOutcome = 'ok' | 'auth' | 'offline';

interface AuthState extends AuthProfile {
  loading: boolean;
  error: string | null;
  /** What is wrong with the server, until it answers again. */
  trouble: string | null;
  refresh(): Promise<ReadOutcome>;
  signIn(email: string, password: string): Promise<void>;
  signUp(email: string, password: string, name: string): Promise<void>;
  googleSignIn(): Promise<void>;
  cancelGoogleSignIn(): Promise<void>;
  completeGoogleSignIn(ok: boolean): Promise<void>;
  signOut(): Promise<void>;
}

export const SIGNED_OUT: AuthProfile = {
  user: null,
  balance: 0,
  plan: null,
  subscriptionStatus: null,
  stale: false,
  socialScheduling: false,
  canUseAi: true,
};

const GOOGLE_FAILED = "Google sign-in didn't complete. Please try again.";

/** Reads of the profile are numbered, so that a late answer never shows over a newer one. */
let readsAsked = 0;
let readShown = 0;
let readFailed = 0;

const lands = (read: number): boolean => {
  if (read <= readShown) return false;
  readShown = read;
  return true;
};

const profileOf = (read: number, answer: Profile): AuthProfile => ({
  user: answer.user ?? null,
  balance: answer.balance ?? 0,
  plan: answer.plan ?? null,
  subscriptionStatus: answer.subscriptionStatus ?? null,
  stale: read < readFailed,
  socialScheduling: answer.features?.socialScheduling === true,
  canUseAi: answer.canUseAi !== false,
});

const isSignedOut = (error: unknown): boolean =>
  isAppError(error) && (error.code === 'LMX-AUTH-1003' || error.detail?.status === 401);

type Door = (user: AuthUser) => Promise<boolean>;
let mayEnter: Door = async () => true;

/** Asked before an account comes in; one that may not is signed out again. */
export function setAccountDoor(door: Door): void {
  mayEnter = door;
}

/** Who is signed in. Signing in happens in the host: this store only ever holds the profile. */
export const useAuth = create<AuthState>((set) => {
  const readProfile = async (read = ++readsAsked): Promise<void> => {
    const answer = await api.me();
    if (answer.user && !(await mayEnter(answer.user))) {
      await api.signOut().catch(() => {});
      return;
    }
    if (lands(read)) set({ ...profileOf(read, answer), ...(read > readFailed && { trouble: null }) });
  };

  const enter = async (send: () => Promise<unknown>, failure: string, advice: string): Promise<void> => {
    set({ loading: true, error: null });
    try {
      await send();
      await readProfile();
      set({ loading: false });
    } catch (error) {
      const trouble = serverTrouble(error);
      // Report an outage as such, or users would think that their password or email address was wrong.
      set({
        loading: false,
        error: trouble ? failure : `${failure} ${triesUsedUp(error) ?? advice}`,
        trouble,
      });
    }
  };

  return {
    ...SIGNED_OUT,
    loading: false,
    error: null,
    trouble: null,

    async refresh() {
      const read = ++readsAsked;
      try {
        await readProfile(read);
        return 'ok';
      } catch (error) {
        if (isSignedOut(error)) {
          set({ ...(lands(read) && SIGNED_OUT), trouble: null });
          return 'auth';
        }
        readFailed = Math.max(readFailed, read);
        if (read > readShown) set({ stale: true, trouble: serverTrouble(error) });
        return 'offline';
      }
    },

    signIn: (email, password) =>
      enter(() => api.signIn(email, password), "Couldn't sign in.", 'Check your email and password.'),
    signUp: (email, password, name) =>
      enter(
        () => api.signUp(email, password, name),
        "Couldn't create your account.",
        'That email may already be in use.',
      ),

    async googleSignIn() {
      set({ loading: true, error: null });
      try {
        if (await lumvex().googleAuthStart()) return;
        set({ loading: false, error: "Couldn't open the browser for Google sign-in." });
      } catch {
        set({ loading: false, error: GOOGLE_FAILED });
      }
    },

    async cancelGoogleSignIn() {
      await lumvex()
        .googleAuthCancel()
        .catch(() => {});
      set({ loading: false, error: null });
    },

    async completeGoogleSignIn(ok) {
      if (!ok) {
        set({ loading: false, error: GOOGLE_FAILED });
        return;
      }
      try {
        await readProfile();
        set({ loading: false, error: null });
      } catch (error) {
        set({
          loading: false,
          error: 'Signed in, but loading your account failed. Please try again.',
          trouble: serverTrouble(error),
        });
      }
    },

    async signOut() {
      await api.signOut().catch(() => {});
      writeProfileNow(SIGNED_OUT);
    },
  };
});

/** Sets the profile at once; no read still in flight can land over it. */
export function writeProfileNow(patch: Partial<AuthProfile>): void {
  readShown = ++readsAsked;
  useAuth.setState(patch);
}

export function markEmailUnverified(): void {
  if (useAuth.getState().canUseAi) useAuth.setState({ canUseAi: false });
}

/** An engine that reported a failure has exited, so its tokens may have been refunded. */
export const refreshBalanceOnSettle = (): (() => void) =>
  lumvex().onEngineSettled(() => void useAuth.getState().refresh());
