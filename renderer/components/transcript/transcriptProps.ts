import type { Piece } from '../../../shared/records/pieces.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';
import type { Playback } from '../../lib/player/transport.ts';
import type { SpeakerOf } from '../../lib/transcript/paragraphs.ts';
import type { AskBox } from '../../lib/transcript/transcriptAsk.ts';
import type { Plays } from '../../lib/words/deleteKey.ts';

/** What a mode gives to the word list. The list itself writes no store. */
export interface TranscriptProps {
  /** Sorted by start. */
  words: readonly TranscriptWord[];
  edits: WordEdits;
  /** Absent: the words can only be read. */
  onEdits?: ((next: WordEdits) => void) | undefined;
  playback: Playback;
  /** The words' time at a time of the playback, −1 where none of them plays; absent when both are the same. */
  wordTimeAt?: (playbackSec: number) => number;
  /** Seeks to a time of the words. */
  onSeek(sec: number): void;
  /** By default it seeks to the word's start. */
  onSeekWord?(word: TranscriptWord): void;
  /** Where the silence before the first word begins. */
  silenceOrigin?: number | undefined;
  speakerOf?: SpeakerOf | undefined;
  onSpeakerClick?(turnId: string, anchor: DOMRect): void;
  /** The name under which the timeline's captions may ask it to open a word. */
  askBox?: AskBox;
  /** Words keep the punctuation around them. */
  verbatim?: boolean;
  /** Whether a word plays in the finished video: the last one that does can't be cut. */
  plays?: Plays;
  pieces?: readonly Piece[];
  /** Silences are measured across filler words. */
  fillerWords?: boolean | undefined;
}
