import type { Shot } from '../../../shared/records/multicam.ts';
import type { WordEdits } from '../../../shared/records/words.ts';
import { finalCut } from '../../lib/multicam/mix/finalCut.ts';
import { finishRecording, selectCamera } from '../../lib/multicam/mix/liveMix.ts';
import type { MixSnapshot, MulticamMix } from '../../lib/multicam/mix/mix.ts';
import { type OverrideSpan, swapSegment } from '../../lib/multicam/mix/overrides.ts';
import { clampTrimEdge, type TrimEdge } from '../../lib/multicam/mix/trim.ts';
import { liveMasterTime } from '../../lib/multicam/mixer/mixerClock.ts';
import { createUndoDomain } from '../../lib/undo/createUndoDomain.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { wordEditLabel } from '../../lib/undo/wordEditLabel.ts';
import type { Context } from './context.ts';
import { MASTER_STALE, type MulticamState } from './multicamState.ts';

const NOT_RECORDING = { recording: null, livePunch: null };

let overrideSeq = 0;
const nextSpanId = (): string => `ov-${++overrideSeq}`;

/** The change that puts a project file's mix on screen. Its spans get ids of this page. */
export const landMix = (mix: MulticamMix): Partial<MulticamState> => ({
  ...MASTER_STALE,
  ...mix,
  overrides: mix.overrides.map((span) => ({ ...span, id: nextSpanId() })),
  heldMix: null,
});

/** A mix that still waits for its analysis is the project's mix. */
export function mixOf(state: MulticamState): MulticamMix {
  const { overrides, trimStart, trimEnd, wordEdits } = state.heldMix ?? state;
  return { overrides, trimStart, trimEnd, wordEdits };
}

/** A live mix as it would end at that time: one with switches is a span. */
const ended = ({ recording, overrides }: MulticamState, masterSec: number): Partial<MulticamState> => ({
  ...NOT_RECORDING,
  ...(recording?.switches.length && { overrides: [...overrides, finishRecording(recording, masterSec)] }),
});

/** A live mix is saved while it is recorded, as if it ended now: it would else be lost with the window. */
export const savedMixOf = (state: MulticamState): MulticamMix =>
  mixOf({ ...state, ...ended(state, liveMasterTime()) });

export const finalShotsOf = (state: MulticamState): readonly Shot[] =>
  state.analysis ? finalCut(state.analysis, state) : [];

const snapshotOf = ({ overrides, trimStart, trimEnd }: MixSnapshot): MixSnapshot => ({
  overrides,
  trimStart,
  trimEnd,
});

export function mixSteps({ get, set }: Context) {
  const steps = createUndoDomain<MixSnapshot>({
    id: 'mix',
    mode: () => 'multicam',
    history: () => get().history,
    setHistory: (history) => set({ history }),
    capture: () => snapshotOf(get()),
    apply: (snapshot, history) => set({ ...MASTER_STALE, ...snapshot, history }),
  });
  // An open recording would land on the cut that is undone; and left out of what redo puts back, it would be lost.
  const ending = (step: () => void) => () => {
    set(ended(get(), liveMasterTime()));
    step();
  };
  return { ...steps, undo: ending(steps.undo), redo: ending(steps.redo) };
}

export const wordSteps = ({ get, set }: Context) =>
  createUndoDomain<{ wordEdits: WordEdits }>({
    id: 'mc-words',
    mode: () => 'multicam',
    history: () => get().wordHistory,
    setHistory: (wordHistory) => set({ wordHistory }),
    capture: () => ({ wordEdits: get().wordEdits }),
    apply: (snapshot, wordHistory) => set({ ...MASTER_STALE, ...snapshot, wordHistory }),
  });

const beginMixEdit = (context: Context, label: string) =>
  mixSteps(context).begin(snapshotOf(context.get()), label);

/** Ends a live mix; one with switches becomes a span. */
export function stopRecording(context: Context, masterSec: number): void {
  const { recording } = context.get();
  if (!recording) return;
  if (recording.switches.length === 0) {
    context.set(NOT_RECORDING);
    return;
  }
  // The first punch opened this step already, unless another edit came in between.
  beginMixEdit(context, UNDO_LABEL.cameraLiveMix);
  context.set({ ...MASTER_STALE, ...ended(context.get(), masterSec) });
}

const startRecording = ({ set }: Context, masterSec: number): void =>
  set({ recording: { id: nextSpanId(), start: masterSec, end: masterSec, switches: [] }, livePunch: null });

/**
 * Another cut is about to land during a live mix: its switches so far, which hold until the next shot of the present
 * cut, become a span that is carried over like the others.
 */
export function keepRecorded(context: Context): void {
  const { recording, livePunch, analysis } = context.get();
  const last = recording?.switches.at(-1);
  if (!last) return;
  const heldUntil = analysis?.shots.find(({ end }) => end > last.at)?.end ?? 0;
  stopRecording(context, Math.max(liveMasterTime(), heldUntil));
  startRecording(context, liveMasterTime());
  context.set({ livePunch });
}

/** What the user does to the automatic cut: switches, the live mix, the trim and the transcript. */
export function mixEdits(context: Context) {
  const { get, set } = context;
  const [mix, words] = [mixSteps(context), wordSteps(context)];
  const change = (patch: Partial<MulticamState>) => set({ ...MASTER_STALE, ...patch });

  const step = (label: string, patch: Partial<MulticamState>): void =>
    mix.edit(snapshotOf(get()), label, () => change(patch));

  function swap(masterSec: number, camera: number): void {
    const { analysis, overrides } = get();
    const swapped = swapSegment(analysis?.shots ?? [], overrides, masterSec, camera, nextSpanId());
    if ('span' in swapped) step(UNDO_LABEL.cameraSwitch, { overrides: [...overrides, swapped.span] });
  }

  function punch(at: number, camera: number): void {
    const { recording } = get();
    if (!recording) return;
    if (recording.switches.length === 0) beginMixEdit(context, UNDO_LABEL.cameraLiveMix);
    set({
      recording: { ...recording, switches: [...recording.switches, { at, camera }] },
      livePunch: camera,
    });
  }

  const beginMcWordsEdit = (label: string) => words.begin({ wordEdits: get().wordEdits }, label);

  return {
    finalShots: () => finalShotsOf(get()),
    setSelectedAt: (selectedAt: number | null) => set({ selectedAt }),
    swapSegment: swap,

    /** A camera was pressed: on its tile, its track or its key. */
    take(camera: number): void {
      const { recording, analysis, selectedAt } = get();
      const words = analysis?.words ?? [];
      const press = selectCamera({ recording: !!recording, masterTime: liveMasterTime(), words, selectedAt });
      if (press.punchAt === undefined) swap(press.swapAt, camera);
      else punch(press.punchAt, camera);
    },

    startRecording: (masterSec: number) => startRecording(context, masterSec),
    punch,
    stopRecording: (masterSec: number) => stopRecording(context, masterSec),
    toggleLiveMix(): void {
      if (get().recording) stopRecording(context, liveMasterTime());
      else startRecording(context, liveMasterTime());
    },

    /** Replaces the span of this id, or removes it when the new one has no switches. The caller opens the step. */
    setBoundary(span: OverrideSpan): void {
      const others = get().overrides.filter(({ id }) => id !== span.id);
      change({ overrides: span.switches.length > 0 ? [...others, span] : others });
    },
    removeOverride: (id: string) =>
      step(UNDO_LABEL.cameraSwitch, { overrides: get().overrides.filter((span) => span.id !== id) }),
    clearOverrides: () => step(UNDO_LABEL.mixClear, { ...NOT_RECORDING, overrides: [] }),
    resetMix(): void {
      stopRecording(context, liveMasterTime());
      step(UNDO_LABEL.mixReset, { overrides: [], selectedAt: null, trimStart: null, trimEnd: null });
    },

    /** The caller opens the step. */
    setTrim: (trimStart: number | null, trimEnd: number | null) => change({ trimStart, trimEnd }),
    clearTrim: () => step(UNDO_LABEL.cameraTrim, { trimStart: null, trimEnd: null }),
    keyTrim(edge: TrimEdge): void {
      const { analysis, trimStart, trimEnd } = get();
      const trim =
        analysis && clampTrimEdge(edge, liveMasterTime(), trimStart, trimEnd, analysis.masterSpan.end || 1);
      if (trim) step(UNDO_LABEL.cameraTrim, { trimStart: trim.start, trimEnd: trim.end });
    },

    /** Answers the history as it was, which `cancelMixEdit` takes to drop a step that changed nothing. */
    beginMixEdit: (label: string) => beginMixEdit(context, label),
    cancelMixEdit: mix.cancel,
    undoMix: mix.undo,
    redoMix: mix.redo,

    setWordEdits(wordEdits: WordEdits): void {
      if (wordEdits === get().wordEdits) return;
      const label = wordEditLabel(get().wordEdits, wordEdits);
      words.edit({ wordEdits: get().wordEdits }, label, () => change({ wordEdits }));
    },
    /** For drags, which open their own step. */
    writeWordEdits: (wordEdits: WordEdits) => change({ wordEdits }),
    beginMcWordsEdit,
    cancelMcWordsEdit: words.cancel,
    undoMcWords: words.undo,
    redoMcWords: words.redo,
  };
}
