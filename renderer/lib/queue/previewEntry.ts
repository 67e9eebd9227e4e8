import type { ReframeTimeline } from '../../../shared/records/framing.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { PreviewWord } from '../../../shared/records/words.ts';
import type { PreviewProblem } from '../previews/budgetNotice.ts';
import type { QueueClip } from './queueClip.ts';

/** A clip's caption preview: its transcript in source seconds and the title that was written for it. */
export interface PreviewEntry {
  status: 'loading' | 'ready' | 'error';
  words: readonly PreviewWord[];
  title: string;
  /** The source window whose transcript this account has paid for. */
  paid?: Span;
  /** The words were taken over as they stand, punctuation included. */
  verbatim?: true;
  /** Filler words stand in the transcript as words. */
  fillerWords?: true;
  refusal?: PreviewProblem;
}

/** The engine's framing of a clip, before any export. */
export interface ReframeEntry {
  status: 'loading' | 'ready' | 'error';
  timeline: ReframeTimeline | null;
  /** The people cap and punch settings it was asked with. */
  maxPeople: number | null;
  punchKey: string | null;
  trim?: Span;
  background?: true;
}

/** A clip sent from Clips is analysed in its window only, every other one from the start of its file. */
export const analysisTrim = ({
  keepAspect,
  trim,
}: Pick<QueueClip, 'keepAspect' | 'trim'>): Span | undefined => (keepAspect ? trim : undefined);
