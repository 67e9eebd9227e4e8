import { useCallback, useMemo, useRef } from 'react';
import type { PreviewWord } from '../../../shared/records/words.ts';
import { fmtDuration } from '../../lib/format/fmtDuration.ts';
import { firstMasterAt, spanAt } from '../../lib/pieces/masterTime.ts';
import { noTranscriptText } from '../../lib/previews/budgetNotice.ts';
import type { PreviewEntry } from '../../lib/queue/previewEntry.ts';
import { paragraphsOf } from '../../lib/words/paragraphs.ts';
import type { ClipPlayback } from '../../store/queue/clipPlayback.ts';
import { useTransportFrame } from '../timeline/useTransportFrame.ts';
import styles from './ClipTranscript.module.css';
import { TranscriptEmpty } from './TranscriptEmpty.tsx';

export interface ClipTranscriptProps {
  mode: 'edit' | 'bulk';
  /** What the mode calls its videos. */
  noun: 'clip' | 'video';
  /** Undefined: nobody has listened yet. */
  preview: PreviewEntry | null | undefined;
  playback: ClipPlayback;
}

/** What is said in the clip on stage. A word leads the playhead to itself. */
export function ClipTranscript({ mode, noun, preview, playback }: ClipTranscriptProps) {
  if (!preview || preview.status === 'loading')
    return <TranscriptEmpty text={`Listening to this ${noun}…`} />;
  if (preview.status === 'error') return <TranscriptEmpty text={noTranscriptText(preview.refusal, noun)} />;
  if (preview.words.length === 0) return <TranscriptEmpty text={`No speech found in this ${noun}.`} />;
  return <Words mode={mode} words={preview.words} playback={playback} />;
}

interface WordsProps {
  mode: 'edit' | 'bulk';
  words: readonly PreviewWord[];
  playback: ClipPlayback;
}

function Words({ mode, words, playback }: WordsProps) {
  const text = useRef<HTMLDivElement>(null);
  const shown = useRef<Element | null>(null);
  const paragraphs = useMemo(() => paragraphsOf(words), [words]);

  /** Marks the word that is heard, without drawing the others anew. */
  const follow = useCallback(
    (masterSec: number) => {
      // Half a millisecond more: the playhead's time is rounded, and may stand a hair before its word.
      const sec = (spanAt(playback.spans(), masterSec)?.sourceSec ?? -1) + 0.0005;
      const index = words.findIndex(({ start, end }) => start <= sec && sec < end);
      const word = text.current?.querySelector(`[data-word="${index}"]`) ?? null;
      if (word === shown.current) return;
      shown.current?.removeAttribute('data-now');
      word?.setAttribute('data-now', '');
      shown.current = word;
    },
    [words, playback],
  );
  useTransportFrame(mode, follow);

  const seek = (sourceSec: number) => {
    const at = firstMasterAt(playback.spans(), sourceSec);
    if (at !== null) playback.transport.seek(at);
  };

  return (
    <div ref={text} className={styles.transcript}>
      {paragraphs.map(({ first, startSec, words: said }) => (
        <section key={first}>
          <button type="button" className={styles.time} onClick={() => seek(startSec)}>
            <time className="num">{fmtDuration(startSec)}</time>
          </button>
          <p>
            {said.map(({ word, start }, i) => (
              <button
                key={start}
                type="button"
                // The paragraph's time is the stop for keys: hundreds of words would be in the way.
                tabIndex={-1}
                data-word={first + i}
                onClick={() => seek(start)}
              >
                {word}
              </button>
            ))}
          </p>
        </section>
      ))}
    </div>
  );
}
