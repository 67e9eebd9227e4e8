/*
 * Lists the saved styles as chips and lets the user apply, copy, remove, save and import them. The
 * styles live in the editor store; only the field texts, the open state of the import row and a
 * passing status message are local. Share codes go out through the clipboard and come back through
 * the import row, encoded and decoded by the same shared module. Removal runs as an undoable step,
 * so it needs the style's position in the list as well as the style.
 */
import { type ComponentProps, useEffect, useState } from 'react';
import { decodePresets, encodePresets } from '../../../shared/looks/shareCode.ts';
import type { StylePreset } from '../../../shared/records/looks.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { accountSteps } from '../../store/shell/accountSteps.ts';
import { showStepToast } from '../../store/shell/showStepToast.ts';
import { Button } from '../controls/Button.tsx';
import { Chips } from '../controls/Chips.tsx';
import { Group } from '../controls/Group.tsx';
import { IconCopy, IconX } from '../controls/Icons.tsx';
import { TextField } from '../controls/TextField.tsx';
import { TemplateGrid } from './cards/LookGrids.tsx';
import styles from './StylePanel.module.css';

const STATUS_MS = 2200;

/** A short message that clears itself. */
function useStatus(): [string, (text: string) => void] {
  // Kept in an object so that showing the same text twice still changes the state and starts the
  // time afresh.
  const [status, setStatus] = useState({ text: '' });
  useEffect(() => {
    // Clearing the message runs the effect once more; stopping here on empty text keeps it from
    // setting timers endlessly.
    if (!status.text) return;
    const timer = setTimeout(() => setStatus({ text: '' }), STATUS_MS);
    // A newer message cancels the older one's timer. One shown at 0 ms and another at 1500 ms
    // leaves the second up until 3700 ms, not 2200. Unmounting cancels it too.
    return () => clearTimeout(timer);
  }, [status]);
  return [status.text, (text) => setStatus({ text })];
}

interface SubmitRowProps {
  /**
   * Its placeholder also serves as the field's accessible label, so each caller should give one.
   */
  field: ComponentProps<'input'>;
  button: ComponentProps<'button'>;
  /** Returns whether the text was taken, which empties the field. */
  onSubmit(text: string): boolean;
}

function SubmitRow({ field, button, onSubmit }: SubmitRowProps) {
  const [text, setText] = useState('');
  return (
    <form
      className={styles.submitRow}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault();
        // The callback gets the trimmed text, so blanks alone arrive as an empty string. A refusal
        // leaves what was typed in place to be corrected.
        if (onSubmit(text.trim())) setText('');
      }}
    >
      <TextField
        {...field}
        aria-label={field.placeholder}
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <Button type="submit" {...button} />
    </form>
  );
}

function SavedStyleChip({ preset, index, onCopy }: { preset: StylePreset; index: number; onCopy(): void }) {
  const { name } = preset;
  const { applyCustomPreset, removePreset, restorePreset } = useEditor.getState();
  function remove(): void {
    // Both directions are given together: undo hands back the whole preset with the index it had
    // when removed, since the name alone could not restore it.
    accountSteps.run(UNDO_LABEL.styleRemove, {
      do: () => removePreset(name),
      undo: () => restorePreset(preset, index),
    });
    showStepToast(`Removed "${name}"`, { mode: useEditor.getState().mode });
  }
  return (
    <span className={styles.savedStyle}>
      <button
        type="button"
        className={styles.cutShort}
        aria-label={`Use the "${name}" style`}
        onClick={() => applyCustomPreset(name)}
      >
        {name}
      </button>
      <button type="button" title="Copy share code" onClick={onCopy}>
        <IconCopy size={13} />
      </button>
      <button type="button" title="Remove this saved style" onClick={remove}>
        <IconX size={13} />
      </button>
    </span>
  );
}

/** The built-in looks, and the user's saved styles with their share codes. */
export function StylesGroup() {
  const presets = useEditor((state) => state.customPresets);
  const { savePreset, importPresets } = useEditor.getState();
  const [importing, setImporting] = useState(false);
  const [status, showStatus] = useStatus();

  // Takes a list even for one style, so a single chip and "Copy all" share the same code format.
  // The status reports success only after the clipboard write has resolved; a rejected write shows
  // the failure instead.
  const copy = (chosen: readonly StylePreset[], label: string): void =>
    void navigator.clipboard.writeText(encodePresets(chosen)).then(
      () => showStatus(`${label} copied`),
      () => showStatus('Copy failed'),
    );

  // An empty name saves nothing and returns false.
  function save(name: string): boolean {
    if (name) savePreset(name);
    return name !== '';
  }

  function importCode(code: string): boolean {
    const decoded = decodePresets(code);
    // The number shown is what importPresets returns, not the length of the decoded list. A count
    // of 1 reads "Imported 1 preset", and 0 reads "Imported 0 presets".
    const count = decoded ? importPresets(decoded) : 0;
    showStatus(decoded ? `Imported ${count} preset${count === 1 ? '' : 's'}` : 'Invalid preset code');
    // A valid code closes the import row, while an invalid one keeps it open with the pasted text
    // still there.
    setImporting(!decoded);
    return decoded !== null;
  }

  return (
    <Group
      label="Styles"
      action={
        <Button
          look="link"
          title="Add a style from a share code"
          aria-expanded={importing}
          onClick={() => setImporting(!importing)}
        >
          Import…
        </Button>
      }
    >
      <TemplateGrid />
      {presets.length > 0 && (
        <Chips>
          {presets.map((preset, index) => (
            <SavedStyleChip
              key={preset.name}
              preset={preset}
              index={index}
              onCopy={() => copy([preset], `"${preset.name}"`)}
            />
          ))}
        </Chips>
      )}
      <SubmitRow
        field={{ placeholder: 'Name this style' }}
        button={{ children: 'Save style', title: 'Save what is set now as your own style' }}
        onSubmit={save}
      />
      {importing && (
        <SubmitRow
          field={{ placeholder: 'Paste a style share code', autoFocus: true }}
          button={{ children: 'Add', title: 'Save this style' }}
          onSubmit={importCode}
        />
      )}
      <div className={styles.statusRow}>
        {presets.length > 1 && (
          <Button
            look="link"
            title="Copy all your saved styles as one share code"
            onClick={() => copy(presets, `All ${presets.length} styles`)}
          >
            Copy all as one code
          </Button>
        )}
        <output className={styles.cutShort}>{status}</output>
      </div>
    </Group>
  );
}
