/*
 * Builds the path, method and JSON body of each backend call and leaves the sending, the parsing
 * and the failures to req. Where callers build on a field, need checks it and throws if it is
 * missing or of the wrong kind; the other answers are merely cast to their types, so their shape
 * is the server's word. Nothing is kept between calls.
 */
import { appError } from '../../../shared/errors/appError.ts';
import { isRec, isText } from '../../../shared/general/typeGuards.ts';
import type { JobDescription } from '../../../shared/job/jobDescription.ts';
import type { SettleAnswer } from '../../../shared/job/settle.ts';
import { backendOrigin, req } from './request.ts';

/**
 * The check in me covers user alone; the other fields reach the caller as the server sent them, or
 * not at all.
 */
export interface Profile {
  user?: { id: string; email: string; name: string } | null;
  balance?: number;
  plan?: string | null;
  subscriptionStatus?: string | null;
  features?: { socialScheduling?: boolean };
  canUseAi?: boolean;
}

export type Currency = 'gbp' | 'usd';

interface LinkedAccount {
  providerId: string;
}

/**
 * The token is what revokeSession takes to end this session.
 */
export interface AccountSession {
  token: string;
  createdAt: string;
  userAgent?: string | null;
  ipAddress?: string | null;
}

export interface SocialAccount {
  id: string;
  platform: string;
  displayName: string;
}

export interface ScheduledPost {
  id: string;
  status: string;
  platforms: string[];
  scheduledAt: string;
}

/**
 * JSON.stringify drops fields that are undefined, so an undefined title sends the same body as no
 * title.
 */
interface NewPost {
  clipId?: string | undefined;
  videoUrl: string;
  title?: string | undefined;
  caption: string;
  accountIds: string[];
  scheduledAt: string;
  timezone: string;
}

type Fields = Record<string, unknown>;

interface StartedJob extends JobDescription {
  /** The id that the job is to have; a server may give it another. */
  jobId?: string;
}

/**
 * The job's own fields are spread last, so a voiceover among them would win over the false. Mode
 * clips with durationSec 600 is sent as mode, voiceover false, durationSec 600.
 */
const jobBody = ({ mode, ...fields }: StartedJob): string =>
  JSON.stringify({ mode, voiceover: false, ...fields });

/**
 * Without a body argument the request has no body at all, which differs from passing an empty
 * object: that one is sent as "{}".
 */
const post = (path: string, body?: unknown): Promise<unknown> =>
  req(path, { method: 'POST', ...(body === undefined ? {} : { body: JSON.stringify(body) }) });

/** Treats an answer that lacks the required field as a server error. */
function need<T>(path: string, value: unknown, field: string, isGood: (value: unknown) => value is T): T {
  // The optional chaining matters because req returns undefined for an empty answer. That then
  // fails the check below with the catalogue's error instead of a TypeError.
  const found = (value as Fields | null | undefined)?.[field];
  if (!isGood(found)) throw appError('LMX-API-2001', { path });
  return found;
}

/**
 * Number.isFinite converts nothing, so the text "6" fails here, as do NaN and null.
 */
const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);

/**
 * Passes on the checked url alone and drops whatever else the answer holds.
 */
async function checkoutUrl(path: string, body?: unknown): Promise<{ url: string }> {
  return { url: need(path, await post(path, body), 'url', isText) };
}

const CHECKOUT = '/api/stripe/checkout';

/** Every endpoint that the page uses. */
export const api = {
  // A getter, so the origin is read from the host's configuration at each use and not when this
  // module loads.
  get baseUrl(): string {
    return backendOrigin();
  },
  async me(): Promise<Profile> {
    const path = '/api/me';
    const answer = await req(path);
    // Else any empty answer with a success status would read as "signed out".
    need(path, answer, 'user', isRec);
    return answer as Profile;
  },
  pricing: () => req('/api/config/pricing'),

  async estimate(job: JobDescription) {
    const path = '/api/jobs/estimate';
    const answer = await req(path, { method: 'POST', body: jobBody(job) });
    // The spread keeps the answer's other fields for the caller; totalTokens is named again to
    // give it its checked type.
    return { ...(answer as Fields), totalTokens: need(path, answer, 'totalTokens', isFiniteNumber) };
  },
  async startJob(job: StartedJob) {
    const path = '/api/jobs/start';
    const answer = await req(path, { method: 'POST', body: jobBody(job) });
    // The id to use from here on is the one in this answer, even where the job asked for another.
    return { ...(answer as Fields), jobId: need(path, answer, 'jobId', isText) };
  },
  // The encoding keeps the id within one path segment: a/b becomes a%2Fb. The answer is partial
  // because it isn't checked, and undefined when the server sends no body.
  releaseJob: (jobId: string, stage = 'cancelled') =>
    post(`/api/jobs/${encodeURIComponent(jobId)}/fail`, { stage }) as Promise<
      Partial<SettleAnswer> | undefined
    >,
  settleJob: (jobId: string) =>
    post(`/api/jobs/${encodeURIComponent(jobId)}/settle`, { outcome: 'done' }) as Promise<
      Partial<SettleAnswer> | undefined
    >,

  autoEdit: (body: { words: { w: string; s: number; e: number }[]; language?: string }) =>
    post('/api/ai/autoedit', body),
  getPresets: () => req('/api/presets') as Promise<{ presets?: unknown }>,
  putPresets: (presets: unknown[]) =>
    req('/api/presets', { method: 'PUT', body: JSON.stringify({ presets }) }),

  // Packs and plans share one endpoint; the body's packIndex or plan tells them apart.
  checkout: (packIndex: number, currency: Currency = 'gbp') =>
    checkoutUrl(CHECKOUT, { packIndex, currency, interval: 'month' }),
  checkoutPlan: (plan: string, currency: Currency = 'gbp') =>
    checkoutUrl(CHECKOUT, { plan, currency, interval: 'month' }),
  portal: () => checkoutUrl('/api/stripe/portal'),

  // A 401 from this path, from sign-up or from changePassword is an ordinary refusal for req and
  // doesn't signal a lost session.
  signIn: (email: string, password: string) => post('/api/auth/sign-in/email', { email, password }),
  signUp: (email: string, password: string, name: string) =>
    post('/api/auth/sign-up/email', { email, password, name }),
  // "{}": the sign-in library refuses an empty body, and the session would live on.
  signOut: () => post('/api/auth/sign-out', {}),
  resendVerification: (email: string) => post('/api/auth/send-verification-email', { email }),
  updateProfile: (name: string) => post('/api/auth/update-user', { name }),
  listAccounts: () => req('/api/auth/list-accounts') as Promise<LinkedAccount[]>,
  changePassword: (currentPassword: string, newPassword: string, revokeOtherSessions: boolean) =>
    post('/api/auth/change-password', { currentPassword, newPassword, revokeOtherSessions }),
  listSessions: () => req('/api/auth/list-sessions') as Promise<AccountSession[]>,
  revokeSession: (token: string) => post('/api/auth/revoke-session', { token }),
  revokeOtherSessions: () => post('/api/auth/revoke-other-sessions', {}),

  socialAccounts: () => req('/api/social/accounts') as Promise<{ accounts: SocialAccount[] }>,
  socialConnect: () =>
    post('/api/social/connect', { redirectUrl: `${backendOrigin()}/dashboard/account` }) as Promise<{
      url: string;
    }>,
  generateCaption: (text: string, platform: string, language?: string) =>
    post('/api/social/caption', { text, platform, language }) as Promise<{ caption: string }>,
  listScheduledPosts: () => req('/api/social/schedule') as Promise<{ posts: ScheduledPost[] }>,
  schedulePost: (record: NewPost) => post('/api/social/schedule', record),
  cancelScheduledPost: (id: string) =>
    req(`/api/social/schedule/${encodeURIComponent(id)}`, { method: 'DELETE' }),
};

export const passwordResetUrl = (): string => `${backendOrigin()}/auth/reset-password`;
