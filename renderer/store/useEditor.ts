/*
 * Builds the one store that the Edit queue and the shared look and settings live in, by merging a
 * set of starting fields with groups of operations. Each group receives the same wrapped setter,
 * and those that must read current state outside a change also receive the getter.
 */
import { create } from 'zustand';
import { patched } from '../lib/patched.ts';
import { clipEditOperations } from './editor/clipEdits.ts';
import { type EditorState, editorFields, type SetEditor } from './editor/editorState.ts';
import { queueOperations } from './editor/queue.ts';
import { savedStyleOperations } from './editor/savedStyles.ts';
import { selectionOperations } from './editor/selection.ts';
import { settingsOperations } from './editor/settings.ts';
import { styleOperations } from './editor/styles.ts';
import { textLookOperations } from './editor/textLooks.ts';
import { titleOperations } from './editor/titles.ts';
import { watermarkOperations } from './editor/watermark.ts';

/** The Edit queue, the mode of the page, and the look and settings that every mode shares. */
export const useEditor = create<EditorState>((setState, get) => {
  // The `true` makes zustand replace the state instead of merging, so what `patched` returns must
  // be the whole state, operations included.
  const set: SetEditor = (change) =>
    setState(
      (state) => patched<EditorState>(state, typeof change === 'function' ? change(state) : change),
      true,
    );
  // A later spread wins, so a name used by two groups silently keeps the last one.
  return {
    ...editorFields(),
    ...queueOperations(set, get),
    ...clipEditOperations(set, get),
    ...selectionOperations(set),
    ...titleOperations(set, get),
    ...textLookOperations(set),
    ...watermarkOperations(set),
    ...settingsOperations(set),
    ...styleOperations(set, get),
    ...savedStyleOperations(set, get),
  };
});
