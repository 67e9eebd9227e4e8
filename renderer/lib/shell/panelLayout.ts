import { clamp } from '../../../shared/general/clamp.ts';
import { STEPS, type StepId } from '../modes/steps.ts';
import {
  dockHeightForRows,
  dockHeightForTracks,
  FRAMING_LANE_H,
  STREET_LANE_H,
  STREET_ROW_H,
  TEXT_LANE_H,
  TRACK_H,
} from '../timeline/dockHeights.ts';

export type LeftTab = 'transcript' | 'media';
export type Side = 'left' | 'right';

/** The columns and the dock of one step, as the user left them. Pixels are whole. */
export interface PanelLayout {
  leftW: number;
  rightW: number;
  timelineH: number;
  leftCollapsed: boolean;
  rightCollapsed: boolean;
  /** Null until the user picks one. */
  leftTab: LeftTab | null;
}

export type ShellLayout = Readonly<Record<StepId, PanelLayout>>;

export const LEFT_MIN = 180;
export const LEFT_MAX = 420;
export const RIGHT_MIN = 240;
export const RIGHT_MAX = 420;
export const TIMELINE_MIN = 80;
export const TIMELINE_MAX = 400;

export const DEFAULT: Omit<PanelLayout, 'timelineH'> = {
  leftW: 280,
  rightW: 300,
  leftCollapsed: false,
  rightCollapsed: false,
  leftTab: null,
};

/** Each height fits the step's default rows exactly. */
const TIMELINE_DEFAULT_BY_STEP: Readonly<Record<StepId, number>> = {
  edit: dockHeightForRows([TEXT_LANE_H, TEXT_LANE_H, TRACK_H]),
  clips: dockHeightForRows([TEXT_LANE_H, TEXT_LANE_H, TRACK_H, FRAMING_LANE_H, FRAMING_LANE_H]),
  street: dockHeightForRows([
    TEXT_LANE_H,
    TEXT_LANE_H,
    TEXT_LANE_H,
    STREET_ROW_H,
    STREET_LANE_H,
    STREET_LANE_H,
  ]),
  multicam: dockHeightForTracks(3),
};

const clampPx = (px: number, min: number, max: number): number =>
  Number.isFinite(px) ? Math.round(clamp(px, min, max)) : min;

export const clampLeftW = (px: number): number => clampPx(px, LEFT_MIN, LEFT_MAX);
export const clampRightW = (px: number): number => clampPx(px, RIGHT_MIN, RIGHT_MAX);
export const clampTimelineH = (px: number): number => clampPx(px, TIMELINE_MIN, TIMELINE_MAX);

export const defaultPanel = (step: StepId): PanelLayout => ({
  ...DEFAULT,
  timelineH: clampTimelineH(TIMELINE_DEFAULT_BY_STEP[step]),
});

/** One panel layout for each step. */
export const layoutOf = (panelOf: (step: StepId) => PanelLayout): ShellLayout =>
  Object.fromEntries(STEPS.map(({ id }) => [id, panelOf(id)])) as Record<StepId, PanelLayout>;

export const defaultLayout = (): ShellLayout => layoutOf(defaultPanel);

export function setPanel(layout: ShellLayout, step: StepId, patch: Partial<PanelLayout>): ShellLayout {
  const panel = { ...layout[step], ...patch };
  return {
    ...layout,
    [step]: {
      ...panel,
      leftW: clampLeftW(panel.leftW),
      rightW: clampRightW(panel.rightW),
      timelineH: clampTimelineH(panel.timelineH),
    },
  };
}

export const openRightPanel = (layout: ShellLayout, step: StepId): ShellLayout =>
  layout[step].rightCollapsed ? setPanel(layout, step, { rightCollapsed: false }) : layout;
