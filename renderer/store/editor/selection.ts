import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { type ColourChannel, TITLE_CHANNELS } from '../../lib/looks/colourChannels.ts';
import type { OverlayElement } from '../../lib/stage/overlayElements.ts';
import type { EditorFields, SetEditor } from './editorState.ts';

export interface SelectionOperations {
  setMode(mode: ProjectMode): void;
  /** What the style panel edits. */
  selectEl(element: OverlayElement): void;
  selectChannel(channel: ColourChannel): void;
  /** What is selected on the stage; the style panel follows. */
  selectStage(element: OverlayElement | null): void;
}

/** Only captions have every colour channel: the title's panel opens on one that it has. */
const styleTarget = (
  { selectedChannel }: EditorFields,
  element: OverlayElement,
): Pick<EditorFields, 'selectedEl' | 'selectedChannel'> => ({
  selectedEl: element,
  selectedChannel:
    element === 'title' && !TITLE_CHANNELS.includes(selectedChannel) ? 'text' : selectedChannel,
});

export const selectionOperations = (set: SetEditor): SelectionOperations => ({
  setMode: (mode) => set((state) => (state.mode === mode ? {} : { mode, stageSel: null })),
  selectEl: (element) => set((state) => styleTarget(state, element)),
  selectChannel: (selectedChannel) => set({ selectedChannel }),
  selectStage: (stageSel) => set((state) => ({ stageSel, ...(stageSel && styleTarget(state, stageSel)) })),
});
