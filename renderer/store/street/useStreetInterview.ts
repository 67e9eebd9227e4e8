import { create } from 'zustand';
import {
  parseStreetInterviewOptions,
  type StreetInterviewOptions,
} from '../../../shared/looks/streetOptions.ts';
import type { Position } from '../../../shared/records/looks.ts';
import { setupProblems, titleFromQuestion } from '../../lib/street/setup.ts';
import { type StageSnap, sameStageSnap, stageSnap } from '../../lib/street/stageSnap.ts';
import { loadStreetOptions, persist, saveOutsideDialog } from '../../lib/street/storedOptions.ts';
import { createUndoDomain } from '../../lib/undo/createUndoDomain.ts';
import { emptyHistory, pushHistory, type UndoHistory } from '../../lib/undo/history.ts';
import { noteChange, notePush, registerUndoDomain } from '../../lib/undo/undoRouter.ts';
import { useEditor } from '../editor/useEditor.ts';
import { onStageSelect } from '../stage/onStageSelect.ts';

export const STREET_STAGE_DOMAIN = 'street-stage';

export type StreetStageEl = 'title' | 'image';

interface SetupState {
  options: StreetInterviewOptions;
  /** The reveal picture as a data URL. */
  previewUrl: string | null;
  dialogOpen: boolean;
  dialogFrom: 'title' | 'question' | null;
  /** The options that cancelling the wizard brings back. */
  backup: StreetInterviewOptions | null;
  /** The steps that come back with them: one that was made in the wizard would undo nothing. */
  stepsBackup: UndoHistory<StageSnap> | null;
  selectedStageEl: StreetStageEl | null;
  stageHistory: UndoHistory<StageSnap>;
}

interface SetupOperations {
  selectStageEl(el: StreetStageEl | null): void;
  /**
   * Opens an undo step of placement and answers the mark for `cancelStageEdit`. With `deferNote` the other redo lists
   * are kept: the gesture calls `notePush` itself once it knows that it changed something.
   */
  beginStageEdit(label: string, deferNote?: boolean): UndoHistory<StageSnap>;
  /** Drops the step opened since the mark when it changed nothing, and tells whether it did. */
  cancelStageEdit(before: UndoHistory<StageSnap>): boolean;
  clearStageHistory(): void;
  openDialog(opts?: { from?: 'title' | 'question' }): void;
  cancelDialog(): void;
  confirm(): void;
  setOptions(patch: Partial<StreetInterviewOptions>): void;
  setTitlePos(position: Position): void;
  setImagePos(position: Position): void;
  setTitleScale(scale: number): void;
  setImageScale(scale: number): void;
  setReferenceImage(path: string | null, previewUrl: string | null): void;
  reset(): void;
}

const CLOSED = { dialogOpen: false, dialogFrom: null, backup: null, stepsBackup: null } as const;

const initial = (options: StreetInterviewOptions): SetupState => ({
  options,
  previewUrl: null,
  ...CLOSED,
  selectedStageEl: null,
  stageHistory: emptyHistory(),
});

const setup = (): SetupState => useStreetInterview.getState();

function change(patch: Partial<StreetInterviewOptions>, beside?: Partial<SetupState>): void {
  useStreetInterview.setState({
    options: parseStreetInterviewOptions({ ...setup().options, ...patch }),
    ...beside,
  });
  saveOutsideDialog(setup());
}

const stageSteps = createUndoDomain<StageSnap>({
  id: STREET_STAGE_DOMAIN,
  mode: () => 'street',
  history: () => setup().stageHistory,
  setHistory: (stageHistory) => useStreetInterview.setState({ stageHistory }),
  capture: () => stageSnap(setup().options),
  apply: (snapshot, stageHistory) => change(snapshot, { stageHistory }),
});

/** The question that is put to everybody, with its title and picture, and the wizard that asks for them. */
export const useStreetInterview = create<SetupState & SetupOperations>((set, get) => ({
  ...initial(loadStreetOptions()),

  selectStageEl(selectedStageEl) {
    if (selectedStageEl) useEditor.getState().selectStage(null);
    if (selectedStageEl !== get().selectedStageEl) set({ selectedStageEl });
  },

  beginStageEdit(label, deferNote = false) {
    const { stageHistory: before, options } = get();
    const stageHistory = pushHistory(before, stageSnap(options), sameStageSnap, label);
    if (stageHistory === before) return before;
    set({ stageHistory });
    // A cancelled wizard drops its steps again: the router hears of them when it is confirmed.
    if (deferNote || get().dialogOpen) noteChange();
    else notePush('street', STREET_STAGE_DOMAIN);
    return before;
  },

  cancelStageEdit(before) {
    if (get().stageHistory === before) return false;
    stageSteps.cancel(before);
    return get().stageHistory === before;
  },

  clearStageHistory() {
    set({ stageHistory: emptyHistory(), stepsBackup: get().stepsBackup && emptyHistory() });
    noteChange();
  },

  openDialog: (opts) =>
    // More files may be dropped on the open wizard, which must not make its unconfirmed answers the backup.
    set(({ backup, options, stepsBackup, stageHistory }) => ({
      dialogOpen: true,
      dialogFrom: opts?.from ?? null,
      backup: backup ?? options,
      stepsBackup: stepsBackup ?? stageHistory,
    })),

  cancelDialog() {
    const { backup, stepsBackup, options: current, previewUrl } = get();
    const options = backup ?? current;
    const stageHistory = stepsBackup ?? get().stageHistory;
    const isSamePicture = options.referenceImagePath === current.referenceImagePath;
    set({ ...CLOSED, options, stageHistory, previewUrl: isSamePicture ? previewUrl : null });
    noteChange();
    persist(options);
  },

  confirm() {
    const { options, stepsBackup, stageHistory } = get();
    if (setupProblems(options).length > 0) return;
    if (stepsBackup && stageHistory !== stepsBackup) notePush('street', STREET_STAGE_DOMAIN);
    set(CLOSED);
    persist(options);
    useEditor.setState(({ title }) => ({ title: titleFromQuestion(options, title) }));
  },

  setOptions: (patch) => change(patch),
  setTitlePos: (titlePos) => change({ titlePos }),
  setImagePos: (imagePos) => change({ imagePos }),
  setTitleScale: (titleScale) => change({ titleScale }),
  setImageScale: (imageScale) => change({ imageScale }),
  setReferenceImage: (path, previewUrl) =>
    change({ referenceImagePath: path }, { previewUrl: path ? previewUrl : null }),

  reset: () => set(initial(parseStreetInterviewOptions(null))),
}));

export function installStreetInterview(): void {
  registerUndoDomain('street', stageSteps);
  onStageSelect(() => useStreetInterview.getState().selectStageEl(null));
}
