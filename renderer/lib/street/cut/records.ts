import type { TranscriptProvider } from '../../../../shared/records/preview.ts';
import type { SpeakerEdits } from '../../../../shared/records/streetProject.ts';
import type { Span } from '../../../../shared/records/time.ts';
import type { TranscriptWord, WordEdits } from '../../../../shared/records/words.ts';

/** A video of a drop, already probed. */
export interface DroppedSource {
  path: string;
  name: string;
  durationSec: number;
}

/** "partial": heard, but only as far as a hearing reaches. */
export type HearingStatus = 'pending' | 'transcribing' | 'ready' | 'partial' | 'error';

/** One interview. */
export interface StreetSource extends DroppedSource {
  /** New at every opening and never used twice, so a late answer can't find another interview. */
  id: string;
  words: TranscriptWord[];
  edits: WordEdits;
  speakers: SpeakerEdits;
  status: HearingStatus;
  phase?: 'audio' | 'listen' | undefined;
  /** The last hearing failed, and the words of the one before it stay. */
  relistenFailed?: true | undefined;
  hash?: string;
  /** It is left out of the saved project; when it is the first interview, nothing is saved. */
  hashFailed?: true | undefined;
  provider?: TranscriptProvider;
  /** The most voices that the words were heard with. */
  speakerHint?: number;
}

/** A stretch of one interview in the cut, in the interview's seconds. */
export interface StreetSegment extends Span {
  id: string;
  sourceId: string;
}

/** What is left of a segment between cut words; it plays from the cut's second `at`. */
export interface StreetPiece extends Span {
  sourceId: string;
  path: string;
  at: number;
}
