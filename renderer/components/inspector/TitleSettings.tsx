import type { TitleContentKind } from '../../lib/stage/overlayElements.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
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

/** Where the title's words come from. */
function TitleSource() {
  const { mode = 'ai', intensity = 'accurate', text = '' } = useSelectedClipTitle();
  const { setTitleMode, setTitleIntensity, setText } = useEditor.getState();
  return (
    <div className={styles.stack}>
      <Segmented fill label="Who writes the title" segments={MODES} value={mode} onPick={setTitleMode} />
      {mode === 'user' ? (
        <TextArea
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

interface TitleSettingsProps {
  content: TitleContentKind;
  onEditQuestion?: (() => void) | undefined;
}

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
