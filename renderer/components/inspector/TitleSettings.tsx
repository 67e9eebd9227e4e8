/*
 * Shows the settings of the title, with a section for its words that depends on where they come
 * from. For an editable title, TitleSource switches between an automatic title and one that the
 * user writes, copying the automatic text over as a starting point and taking it back if it wasn't
 * changed. In a street interview a link to the question stands there instead. The look sections
 * below are the same in both cases and write to the store's title.
 */
import { useRef } from 'react';
import type { TitleMode } from '../../../shared/records/looks.ts';
import { selectedBulkClip } from '../../lib/folder/bulkClip.ts';
import type { TitleContentKind } from '../../lib/stage/overlayElements.ts';
import { stageTitleText } from '../../lib/titles/stageTitle.ts';
import { useClipCaptions } from '../../store/captions/useClipCaptions.ts';
import { selectedClip } from '../../store/editor/queue.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { useBulk } from '../../store/folder/useBulk.ts';
import { useSelectedClipTitle } from '../../store/stage/useSelectedClipTitle.ts';
import { Button } from '../controls/Button.tsx';
import { Chip, Chips } from '../controls/Chips.tsx';
import { Group } from '../controls/Group.tsx';
import { Segmented } from '../controls/Segmented.tsx';
import { TextArea } from '../controls/TextField.tsx';
import { TitleLookGrid } from '../style/cards/LookGrids.tsx';
import styles from './Inspector.module.css';
import { MoreFold } from './MoreFold.tsx';
import { ColourSection, FontSection, StrokeAndBox } from './TextSections.tsx';

const MODES = [
  { key: 'ai', label: 'AI title', hint: 'Use an AI-written title' },
  { key: 'user', label: 'My title', hint: 'Write your own title' },
] as const;

const INTENSITIES = [
  { key: 'accurate', label: 'Accurate' },
  { key: 'exaggerated', label: 'Exaggerated' },
  { key: 'super', label: 'Super Exaggerated' },
] as const;

/** The title that is written by itself for the clip on the stage. */
function useAutomaticTitle(): string {
  // In bulk mode the clip comes from the folder's store, otherwise from the editor's queue. Both
  // are read on every render, since hooks can't be called conditionally.
  const isFolder = useEditor(({ mode }) => mode === 'bulk');
  const video = useBulk(selectedBulkClip);
  const clip = useEditor(selectedClip);
  const { aiTitle } = useClipCaptions(isFolder ? video : clip, true);
  // The overrides come after the spread, so the user's own mode and text are left out and the
  // result is the automatic title even while "My title" is chosen.
  return stageTitleText({ ...useSelectedClipTitle(), mode: 'ai', text: '' }, aiTitle);
}

/** Where the title's words come from. */
function TitleSource() {
  // The defaults apply when the selected clip has no such field yet: an AI title, accurate, with
  // no text of its own.
  const { mode = 'ai', intensity = 'accurate', text = '' } = useSelectedClipTitle();
  const automatic = useAutomaticTitle();
  const takesFocus = useRef(false);
  const { setTitleMode, setTitleIntensity, setText } = useEditor.getState();

  // Say the automatic title is "Big day". Picking "My title" with an empty text stores "Big day";
  // going back unchanged stores an empty text again, but an edited "Big day!" is kept.
  function pick(next: TitleMode): void {
    // What somebody wrote is there again the next time, a title that they only looked at isn't.
    if (next === 'user' && text === '') setText('title', automatic);
    // An exact comparison: if the automatic title has changed since it was copied, the old copy
    // counts as written by the user and stays.
    if (next === 'ai' && text === automatic) setText('title', '');
    // Set before the mode changes, because the text area appears as a result of that change and
    // its ref callback reads this flag.
    takesFocus.current = next === 'user';
    setTitleMode(next);
  }

  /** Without the focus, what is typed next would work as shortcuts. */
  function focusOnce(field: HTMLTextAreaElement | null): void {
    if (!field || !takesFocus.current) return;
    // The callback is a new function at each render, so React calls it again each time. Without
    // this reset, every typed letter would select the whole text and the next one would replace
    // it.
    takesFocus.current = false;
    field.focus();
    // Selected as a whole, the copied title is replaced by the first thing typed.
    field.select();
  }

  return (
    <div className={styles.stack}>
      <Segmented fill label="Who writes the title" segments={MODES} value={mode} onPick={pick} />
      {mode === 'user' ? (
        <TextArea
          ref={focusOnce}
          aria-label="Title text"
          placeholder={'Title text\nPress Enter for a new line'}
          value={text}
          onChange={(event) => setText('title', event.target.value)}
        />
      ) : (
        <Chips>
          {INTENSITIES.map(({ key, label }) => (
            <Chip key={key} pressed={key === intensity} onClick={() => setTitleIntensity(key)}>
              {label}
            </Chip>
          ))}
        </Chips>
      )}
    </div>
  );
}

/**
 * The callback is needed only for 'street', the one kind of content whose button calls it.
 */
interface TitleSettingsProps {
  content: TitleContentKind;
  onEditQuestion?: (() => void) | undefined;
}

/**
 * Content that is neither 'edit' nor 'street' gets no section for its words, only the look.
 */
export const TitleSettings = ({ content, onEditQuestion }: TitleSettingsProps) => (
  <>
    {content === 'edit' && <TitleSource />}
    {content === 'street' && (
      <Button
        look="link"
        className={styles.link}
        title="Change the question in the interview's setup"
        onClick={onEditQuestion}
      >
        Edit question…
      </Button>
    )}
    <FontSection el="title" />
    <ColourSection el="title" />
    <StrokeAndBox el="title" />
    <Group label="Look">
      <TitleLookGrid />
    </Group>
    <hr />
    <MoreFold el="title" />
  </>
);
