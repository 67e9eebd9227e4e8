/*
 * Draws one paragraph of the transcript as a group of options, with its speaker, time stamp, words
 * and silences. Rows hold no state: words, cues and stamps carry their numbers in data attributes,
 * which the list reads when a press bubbles up. The speaker's button and the word corrector call
 * back through `WordList` instead.
 */
import { type CSSProperties, Fragment, memo } from 'react';
import { isCut, isHidden } from '../../../shared/cuts/wordEdits.ts';
import { overrideKey } from '../../../shared/cuts/wordKeys.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';
import {
  type SpeakerChip,
  silenceLabel,
  stamp,
  type TranscriptParagraph,
  type WordMarks,
} from '../../lib/transcript/paragraphs.ts';
import { displayText } from '../../lib/words/displayText.ts';
import type { SilenceCue } from '../../lib/words/silences.ts';
import styles from './Transcript.module.css';
import { WordCorrector } from './WordCorrector.tsx';

const STRUCK_TIP = {
  cut: 'Cut from the video — click to restore',
  hidden: 'Hidden from the captions — click to restore',
};

/**
 * The list finds a word's element by this id and names its cursor word with it, so both sides must
 * build it here. The box's id keeps two transcripts on one page apart.
 */
export const wordId = (boxId: string, index: number): string => `${boxId}-${index}`;

export interface ChippedParagraph extends TranscriptParagraph {
  chip: SpeakerChip | null;
}

/** What all rows of a list share. Presses on words, cues and time stamps bubble to the list. */
export interface WordList {
  boxId: string;
  words: readonly TranscriptWord[];
  edits: WordEdits;
  /**
   * Keyed by the index of the word that the silence is drawn in front of.
   */
  cues: ReadonlyMap<number, SilenceCue>;
  verbatim: boolean;
  canEdit: boolean;
  onSpeakerClick(turnId: string, anchor: DOMRect): void;
  endCorrection(index: number, typed: string | null): void;
  focusBox(): void;
}

function Cue({ cue: { index, gap, cut, canCut }, canEdit }: { cue: SilenceCue; canEdit: boolean }) {
  // When the silence can't be toggled this is `false`, and spreading it adds nothing. Without
  // `data-cue` the list ignores the click.
  const toggles = canEdit &&
    canCut && { 'data-cue': index, title: cut ? 'Put this silence back' : 'Remove this silence' };
  return (
    <>
      <span className={styles.cue} aria-hidden="true" data-cut={cut || undefined} {...toggles}>
        {cut ? '···' : silenceLabel(gap)}
      </span>{' '}
    </>
  );
}

/**
 * The marks are word indices of the whole transcript, not of the paragraph; -1 matches no word.
 */
interface ParagraphRowProps extends WordMarks {
  paragraph: ChippedParagraph;
  list: WordList;
}

/**
 * Memoized so that moving the cursor redraws only the rows whose marks change. This holds as long
 * as `list` and `paragraph` keep their identity between renders.
 */
export const ParagraphRow = memo(function ParagraphRow({
  paragraph,
  list,
  selFrom,
  selTo,
  cursor,
  editing,
}: ParagraphRowProps) {
  const { first, last, start, chip } = paragraph;
  const { edits } = list;

  function drawWord(word: TranscriptWord, index: number) {
    const text = displayText(word.text, edits.overrides[overrideKey(word)], !list.verbatim);
    const id = wordId(list.boxId, index);
    // The corrector takes the word's id along, so looking the word up by index still finds an
    // element. It also replaces the word's cue while it is open.
    if (index === editing)
      return (
        <WordCorrector
          id={id}
          text={text}
          onEnd={(typed) => list.endCorrection(index, typed)}
          leave={list.focusBox}
        />
      );
    const cue = list.cues.get(index);
    // Being hidden decides whether the word is struck; being cut only chooses which reason is
    // given. A struck word isn't announced as selected, even inside the range.
    const struck = isHidden(edits, word) ? (isCut(edits, word) ? 'cut' : 'hidden') : undefined;
    return (
      <>
        {cue && <Cue cue={cue} canEdit={list.canEdit} />}
        {/* biome-ignore lint/a11y/useFocusableInteractive: the focus stays on the list, which names its cursor word. */}
        <span
          id={id}
          role="option"
          className={styles.word}
          aria-selected={!struck && index >= selFrom && index <= selTo}
          aria-label={struck && `${text}: ${STRUCK_TIP[struck]}`}
          title={struck && STRUCK_TIP[struck]}
          data-word={index}
          data-struck={struck}
          data-cursor={index === cursor || undefined}
        >
          {text}
        </span>
      </>
    );
  }

  // A list of options may hold no buttons: they are for the pointer, and the group's name says what they show.
  const pointerOnly = {
    type: 'button',
    tabIndex: -1,
    'aria-hidden': true,
    onMouseDown: preventFocus,
  } as const;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for form fields.
    <div
      className={styles.paragraph}
      role="group"
      aria-label={chip ? `${chip.label}, ${stamp(start)}` : stamp(start)}
    >
      {chip && (
        <button
          {...pointerOnly}
          className={styles.speaker}
          style={{ '--speaker': chip.color } as CSSProperties}
          data-low={chip.low || undefined}
          title={`${chip.label} — ${chip.low ? 'not sure who this is. Click to fix' : 'click to change'}`}
          onClick={({ currentTarget }) =>
            list.onSpeakerClick(chip.turnId, currentTarget.getBoundingClientRect())
          }
        >
          {chip.label}
        </button>
      )}
      <button
        {...pointerOnly}
        className={`${styles.stamp} num`}
        data-stamp={start}
        title={`Jump to ${stamp(start)}`}
      >
        {stamp(start)}
      </button>
      <p dir="auto">
        {list.words.slice(first, last + 1).map((word, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a word is addressed by its index.
          <Fragment key={i}>{drawWord(word, first + i)} </Fragment>
        ))}
      </p>
    </div>
  );
});

/**
 * Keeps a press on a button from taking the focus off the list, where the keys are handled. It is
 * declared below the component, but is first read when a row renders, after the module has run.
 */
const preventFocus = (event: { preventDefault(): void }): void => event.preventDefault();
