import { keyOf, normalisePicks } from '../../../shared/multicam/cutStyle.ts';
import { type ExtraFiles, isOneFileRig, rigOf } from '../../../shared/multicam/rig.ts';
import {
  type CutPace,
  type MulticamAnalysis,
  type MulticamJob,
  PACES,
  type RecutPick,
  type SpeakerPick,
  WIDE_FREQUENCIES,
  type WideFrequency,
} from '../../../shared/records/multicam.ts';

/** The controls that shape the automatic cut. */
export interface CutControls {
  cutPace: CutPace;
  wideFrequency: WideFrequency;
  reactions: boolean;
  wideIndex: number | null;
  speakerPicks: readonly SpeakerPick[];
}

/** What of the store's state a job is built from. */
export interface CutState extends CutControls {
  cameras: readonly string[];
  extraFiles: ExtraFiles;
  slowZoom: boolean;
}

export const cutSettingsKey = (state: CutControls): string =>
  keyOf(state.cutPace, state.wideFrequency, state.reactions, state.wideIndex, state.speakerPicks);

const analysisCutKey = ({ cut }: MulticamAnalysis): string | null =>
  cut ? keyOf(cut.pace, cut.wideFrequency, cut.reactions, cut.wideIndex, cut.speakerPicks ?? []) : null;

/** The key of the cut that will be on screen once the analysis has landed in `state`. */
export const shownKeyFor = (analysis: MulticamAnalysis, state: CutControls, fromDisk: boolean): string =>
  (fromDisk ? null : analysisCutKey(analysis)) ?? cutSettingsKey(state);

/** The controls that a saved cut was made with; values that this version doesn't know are left out. */
export function controlsFromCut({ cut, cameras }: MulticamAnalysis): Partial<CutControls> {
  if (!cut) return {};
  const isCamera = (index: number | null) => index !== null && index >= 0 && index < cameras.length;
  const cutPace = PACES.find((pace) => pace === cut.pace);
  const wideFrequency = WIDE_FREQUENCIES.find((frequency) => frequency === cut.wideFrequency);
  return {
    ...(cutPace && { cutPace }),
    ...(wideFrequency && { wideFrequency }),
    reactions: cut.reactions,
    wideIndex: isCamera(cut.wideIndex) ? cut.wideIndex : null,
    speakerPicks: normalisePicks(
      (cut.speakerPicks ?? []).filter(({ camera }) => camera === null || isCamera(camera)),
    ),
  };
}

/** The fields that every run's job starts from. */
export function cutJobBase(state: CutState): Omit<MulticamJob, 'api'> {
  const { cutPace, wideFrequency, reactions, slowZoom, wideIndex } = state;
  const rig = rigOf(state.cameras, state.extraFiles);
  const speakerPicks = normalisePicks(state.speakerPicks);
  return {
    mode: 'multicam',
    inputs: [...state.cameras],
    outputDir: '',
    ...(wideIndex !== null && { wideIndex }),
    cutPace,
    wideFrequency,
    reactions,
    slowZoom,
    ...(!isOneFileRig(rig) && { cameras: rig.map((files) => ({ files })) }),
    ...(speakerPicks.length > 0 && { speakerPicks }),
  };
}

/** Reaction shots and the slow zoom need every frame read; any other style can be cut from samples. */
export const fastCutRig = (state: CutState): boolean => !state.reactions && !state.slowZoom;

export const camerasNeedingPreview = (state: CutState, proxyless: readonly number[]): number[] =>
  [...state.cameras.keys()].filter((index) => !proxyless.includes(index));

export function fastCutFields(
  state: CutState,
  proxyless: readonly number[],
  { free = false }: { free?: boolean } = {},
): Pick<MulticamJob, 'fastCut' | 'deferPreviews'> {
  if (!fastCutRig(state)) return {};
  if (camerasNeedingPreview(state, proxyless).length === 0) return { fastCut: true, deferPreviews: true };
  if (isOneFileRig(rigOf(state.cameras, state.extraFiles))) return {};
  return free ? { fastCut: true } : { fastCut: true, deferPreviews: true };
}

const recutPickOf = ({ cameras, wideIndex, reactions }: CutState): RecutPick => ({
  widePath: wideIndex === null ? null : (cameras[wideIndex] ?? null),
  street: false,
  reactions,
});

export const recutPickFor = (state: CutState, proxyless: readonly number[]): RecutPick | undefined =>
  fastCutFields(state, proxyless).fastCut ? recutPickOf(state) : undefined;

export const samePick = (a: RecutPick | undefined, b: RecutPick | undefined): boolean =>
  a?.widePath === b?.widePath && a?.street === b?.street && a?.reactions === b?.reactions;
