import { isRec } from './valueTests.ts';
import type { PreviewWord } from './words.ts';

export type TranscriptProvider = 'assemblyai' | 'deepgram' | 'whisper';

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
