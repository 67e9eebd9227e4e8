/*
 * Gets the words of one window of a recording: ffmpeg cuts the sound into a work folder, the
 * service hears it, and the times in its answer are moved to fit the whole recording. hearWindow
 * takes these steps in order and may throw; createPreviewFetch turns whatever it throws into null.
 * A refusal by the service comes back as a value, and a recording without sound as an empty
 * answer, so the caller can tell both from a failure.
 */
import { mkdtempSync } from 'node:fs';
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { StreetProgress } from '../../bridge/records/host.ts';
import { errorText } from '../../shared/general/errorText.ts';
import { isNum, isRec } from '../../shared/general/typeGuards.ts';
import {
  isTranscriptProvider,
  type PreviewAnswer,
  type PreviewRefusal,
  parsePreviewCaptions,
} from '../../shared/records/preview.ts';
import { API_TIMEOUT_SLOW_MS, type BackendAccess } from '../backend/backendAccess.ts';
import { claimWorkFolder, WORK_FOLDER_PREFIX } from '../engine/workFolders.ts';
import { getLogger } from '../logging/logger.ts';
import { type MediaTools, ToolFailure } from '../media/tools/mediaTools.ts';
import { askService } from './askService.ts';
import { type PreviewAsk, previewAudioArgv, previewFormFields } from './previewAsk.ts';
import { previewRefusalFrom } from './refusals.ts';

/**
 * Three minutes, given to ffmpeg for cutting one window.
 */
const EXTRACT_LIMIT_MS = 180_000;
/**
 * Matched against ffmpeg's error output. If that wording changed, a recording without sound would
 * count as a failure and be tried again.
 */
const NO_SOUND = /does not contain any stream/;

interface FetchContext {
  temporaryFolder: string;
  tools: Pick<MediaTools, 'run'>;
  backend: Pick<BackendAccess, 'ask'>;
}

interface FetchOptions {
  /**
   * Ends the cutting as well as the request.
   */
  signal: AbortSignal;
  /** Whether the requesting account is still signed in; a recording must never be sent under another one. */
  isCurrent: () => Promise<boolean>;
  onProgress: (progress: StreetProgress) => void;
}

/**
 * The service's own measure, used only for the timing log; without a number there, the log line
 * leaves out its server part.
 */
const parsePreviewServerMs = (answer: unknown): number | null => {
  const ms = isRec(answer) && isRec(answer.timing) ? answer.timing.transcribeMs : null;
  return isNum(ms) ? ms : null;
};

const previewTimingLine = (extractMs: number, requestMs: number, bytes: number, serverMs: number | null) =>
  `preview transcription: extract=${extractMs}ms request=${requestMs}ms bytes=${bytes}${
    serverMs === null ? '' : ` server=${serverMs}ms`
  }`;

/** The service's answer with its times moved from the sound that was sent to the whole recording. */
function readAnswer(body: string, startSec: number): PreviewAnswer & { serverMs: number | null } {
  // Blanks that the service sent ahead as signs of life do no harm, because JSON.parse skips them.
  // A body that isn't JSON throws here and ends as null in createPreviewFetch.
  const answer: unknown = JSON.parse(body);
  const fields = isRec(answer) ? answer : {};
  // An unknown provider is replaced by undefined before parsing, so that the name is lost but not
  // the words.
  const provider = isTranscriptProvider(fields.provider) ? fields.provider : undefined;
  const preview = parsePreviewCaptions({ ...fields, provider });
  if (!preview)
    throw new Error(typeof fields.message === 'string' ? fields.message : 'the answer has no words');
  // With a window that starts at 95.5, a word at 0.5 to 1 becomes one at 96 to 96.5.
  const words = preview.words.map((word) => ({
    ...word,
    start: word.start + startSec,
    end: word.end + startSec,
  }));
  return { ...preview, words, serverMs: parsePreviewServerMs(answer) };
}

/** The sound of the window, or null when the recording has none. */
async function cutSound(
  tools: FetchContext['tools'],
  ask: PreviewAsk,
  file: string,
  signal: AbortSignal,
): Promise<Buffer<ArrayBuffer> | null> {
  try {
    await tools.run('ffmpeg', previewAudioArgv(ask, file), { signal, limitMs: EXTRACT_LIMIT_MS });
  } catch (error) {
    // Only this failure means that there is no sound. An abort, the time limit or a damaged file
    // is thrown on, since a later try may end differently.
    if (error instanceof ToolFailure && NO_SOUND.test(error.errors)) return null;
    throw error;
  }
  return Buffer.from(await readFile(file));
}

/** Cuts out the sound, has the service hear it, and leaves nothing behind. */
async function hearWindow(
  { temporaryFolder, tools, backend }: FetchContext,
  ask: PreviewAsk,
  { signal, isCurrent, onProgress }: FetchOptions,
): Promise<PreviewAnswer | PreviewRefusal | null> {
  const { path, options } = ask;
  const tell = (phase: 'audio' | 'listen'): void => {
    if (options.profile === 'street') onProgress({ path, phase });
  };
  // A folder of its own: no other user can look into it, and the next start removes that of a host that was killed.
  const folder = mkdtempSync(join(temporaryFolder, `${WORK_FOLDER_PREFIX}preview-`));
  // Begins right after the folder is made, so that it is removed even when claiming it fails.
  try {
    claimWorkFolder(folder);
    tell('audio');
    const startedAt = performance.now();
    const sound = await cutSound(tools, ask, join(folder, 'sound.m4a'), signal);
    // Nothing is said in it, and asking again won't change that.
    if (!sound) return { words: [], title: '' };
    const extractMs = Math.round(performance.now() - startedAt);
    // Cutting may take minutes, in which the user can sign out or change accounts. This is the
    // last check before the sound leaves the computer, so it has to stay between the cut and the
    // request.
    if (!(await isCurrent())) return null;

    const form = new FormData();
    form.append('file', new Blob([sound], { type: 'audio/mp4' }), 'audio.m4a');
    for (const [name, value] of previewFormFields(ask)) form.append(name, value);
    tell('listen');
    const askedAt = performance.now();
    const answer = await askService(
      (each) => backend.ask('/api/ai/preview', { method: 'POST', body: form, signal: each }),
      { signal, silenceMs: API_TIMEOUT_SLOW_MS },
    );
    // Includes reading the answer to its end, since askService returns only then.
    const requestMs = Math.round(performance.now() - askedAt);
    if (!answer.ok) {
      getLogger('api').warn(`[LMX-API-2005] preview captions HTTP ${answer.status}`);
      return previewRefusalFrom(answer.status, answer.body);
    }
    // Takes serverMs out again, so that it doesn't get into the answer that is returned and kept.
    const { serverMs, ...preview } = readAnswer(answer.body, ask.startSec);
    getLogger('timing').info(previewTimingLine(extractMs, requestMs, sound.length, serverMs), { path });
    getLogger('main').info('preview transcribed', {
      provider: preview.provider ?? 'unreported',
      words: preview.words.length,
    });
    return preview;
  } finally {
    // An error thrown in `finally` would take the place of the answer, or of the error already on
    // its way, so a failed removal is ignored.
    await rm(folder, { recursive: true, force: true }).catch(() => {});
  }
}

/** One preview from ffmpeg to the service's answer. Never fails. */
export const createPreviewFetch =
  (context: FetchContext) =>
  async (ask: PreviewAsk, options: FetchOptions): Promise<PreviewAnswer | PreviewRefusal | null> => {
    try {
      // Without `await` the promise would leave this block before it fails, and the catch below
      // would never see the error.
      return await hearWindow(context, ask, options);
    } catch (error) {
      const text = errorText(error);
      // An abort means that the answer is no longer wanted, so it isn't logged as a failure.
      if (!options.signal.aborted) getLogger('api').warn(`[LMX-API-2006] preview captions failed: ${text}`);
      return null;
    }
  };
