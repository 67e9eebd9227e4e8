import type { HintKey } from '../../store/shell/rememberedFlags.ts';

/** A clicked face: `x` and `y` are fractions of the picture. */
interface AddedPersonPoint {
  x: number;
  y: number;
  t: number;
  clientX: number;
  clientY: number;
}

export interface LayoutBoxesProps {
  /** The boxes lie over this element; their layer fills the nearest positioned parent, which it must fill too. */
  video: HTMLVideoElement | null;
  layoutKey: string | null;
  /** Seconds of the video under the boxes. */
  playhead: number;
  /** The same time at the moment of an action, and at every frame while the video plays. Keep it stable. */
  getPlayhead(): number;
  hintKey: HintKey;
  hintText: string;
  /** With this, "+ Add person" shows. */
  onAddPersonAt?(point: AddedPersonPoint): void;
  themeFor?(track: number): { label: string; color: string } | null | undefined;
  /** Turning true starts adding a person. */
  addArmed?: boolean;
  onArmConsumed?(): void;
  hideSwitch?: boolean;
  followToggle?: boolean;
  labels?: { twoPeople?: string; reset?: string; resetTitle?: string };
  undoLabels?: { add?: string; remove?: string; swap?: string };
  onReset?(): void;
  /** By default the reset shows once the framing was changed. */
  showReset?: boolean;
}
