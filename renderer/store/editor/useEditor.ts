/*
 * Builds the one editor store by spreading the starting fields and the groups of operations into a
 * single object. The groups work on the same state through a shared set, so one can change fields
 * that another reads.
 */
import { create } from 'zustand';
import { patched } from '../../../shared/general/patched.ts';
import { clipEditOperations } from './clipEdits.ts';
import { type EditorState, editorFields, type SetEditor } from './editorState.ts';
import { queueOperations } from './queue.ts';
import { savedStyleOperations } from './savedStyles.ts';
import { selectionOperations } from './selection.ts';
import { settingsOperations } from './settings.ts';
import { styleOperations } from './styles.ts';
import { textLookOperations } from './textLooks.ts';
import { titleOperations } from './titles.ts';
import { watermarkOperations } from './watermark.ts';

/** The Edit queue, the mode of the page, and the look and settings that every mode shares. */
export const useEditor = create<EditorState>((setState, get) => {
  // The true makes zustand replace the state instead of merging, so patched has to return all of
  // it, operations included.
  const set: SetEditor = (change) =>
    setState(
      (state) => patched<EditorState>(state, typeof change === 'function' ? change(state) : change),
      true,
    );
  // On a shared name the later spread wins silently, so names must differ between groups.
  return {
    ...editorFields(),
    ...queueOperations(set, get),
    ...clipEditOperations(set, get),
    ...selectionOperations(set),
    ...titleOperations(set, get),
    ...textLookOperations(set, get),
    ...watermarkOperations(set, get),
    ...settingsOperations(set, get),
    ...styleOperations(set, get),
    ...savedStyleOperations(set, get),
  };
});
