import { isNum, isRec, isStr } from '../general/typeGuards.ts';
import type { PreviewWord } from './words.ts';

const PROVIDERS = ['assemblyai', 'deepgram', 'whisper'] as const;
export type TranscriptProvider = (typeof PROVIDERS)[number];

export const isTranscriptProvider = (value: unknown): value is TranscriptProvider =>
  (PROVIDERS as readonly unknown[]).includes(value);

/** The longest stretch that a caption preview hears. */
export const PREVIEW_AUDIO_SEC = 600;

export interface PreviewOptions {
  profile?: 'street';
  /** How many voices to expect. */
  speakers?: { min: number; max: number };
  /** Asks for filler words as well. */
  fillers?: true;
}

/** Words and title of a caption preview, in source seconds. */
export interface PreviewAnswer {
  words: PreviewWord[];
  title: string;
  provider?: TranscriptProvider;
}

/** What cancels a file's caption previews, like any other run. */
export const previewRunId = (path: string): string => `caption-preview-${path}`;

/** What cancels the framing preview that was asked for under this name. */
export const reframeRunId = (name: string): string => `reframe-preview-${name}`;

export type PreviewRefusal =
  | { code: 'email_unverified' }
  | {
      code: 'preview_budget';
      /** ISO 8601, or null when the service named no readable moment. */
      resetsAt: string | null;
      scope?: 'day' | 'month';
    };

export const isPreviewRefusal = (answer: unknown): answer is PreviewRefusal =>
  isRec(answer) && (answer.code === 'email_unverified' || answer.code === 'preview_budget');

/** A word with its own fields alone, or null. */
export function parseWord(value: unknown): PreviewWord | null {
  if (!isRec(value)) return null;
  const { word, start, end, speaker, speakerConf, punctuation } = value;
  if (!isStr(word) || !isNum(start) || !isNum(end)) return null;
  if (speaker !== undefined && !Number.isInteger(speaker)) return null;
  if (speakerConf !== undefined && !isNum(speakerConf)) return null;
  return {
    word,
    start,
    end,
    ...(speaker !== undefined && { speaker: speaker as number }),
    ...(speakerConf !== undefined && { speakerConf }),
    ...(isStr(punctuation) && { punctuation }),
  };
}

/** An answer from the service or the disk, or null: one bad word spoils it. */
export function parsePreviewCaptions(value: unknown): PreviewAnswer | null {
  if (!isRec(value) || !isStr(value.title) || !Array.isArray(value.words)) return null;
  const { title, provider } = value;
  if (provider !== undefined && !isTranscriptProvider(provider)) return null;
  const words = value.words.map(parseWord);
  if (!words.every((word) => word !== null)) return null;
  return { words, title, ...(provider !== undefined && { provider }) };
}
