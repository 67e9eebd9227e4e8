import { useEditor } from '../editor/useEditor.ts';

/** Tells that an overlay was selected on the stage: other views drop their selection, so that only one is live. */
export const onStageSelect = (callback: () => void): (() => void) =>
  useEditor.subscribe(({ stageSel }, before) => {
    if (stageSel !== null && stageSel !== before.stageSel) callback();
  });
