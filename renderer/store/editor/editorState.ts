import { DEFAULT_TIGHTEN } from '../../../shared/cuts/tighten.ts';
import { DEFAULT_PUNCH_RHYTHM } from '../../../shared/framing/punchRhythm.ts';
import {
  DEFAULT_BITRATE,
  DEFAULT_FPS,
  DEFAULT_PEOPLE_COUNT,
  DEFAULT_RESOLUTION,
  DEFAULT_TRACKING_MODE,
} from '../../../shared/job/jobDefaults.ts';
import { caption0, title0, wm0 } from '../../../shared/looks/defaultLooks.ts';
import { IDENTITY_LOOK } from '../../../shared/looks/pictureLook.ts';
import type { ProjectLook, StylePreset } from '../../../shared/records/looks.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import type { Bitrate, FrameRate, Resolution } from '../../../shared/records/renderJob.ts';
import { DEFAULT_PUNCH } from '../../lib/framing/punchLevels.ts';
import type { ColourChannel } from '../../lib/looks/colourChannels.ts';
import type { ClipEditSnapshot } from '../../lib/queue/clipEdit.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import type { OverlayElement } from '../../lib/stage/overlayElements.ts';
import { emptyHistory, type UndoHistory } from '../../lib/undo/history.ts';
import type { ClipSelection } from '../queue/clipList.ts';
import type { ClipEditOperations } from './clipEdits.ts';
import type { QueueOperations } from './queue.ts';
import type { SavedStyleOperations } from './savedStyles.ts';
import type { SelectionOperations } from './selection.ts';
import type { SettingsOperations } from './settings.ts';
import type { StyleOperations } from './styles.ts';
import type { TextLookOperations } from './textLooks.ts';
import type { TitleOperations } from './titles.ts';
import type { WatermarkOperations } from './watermark.ts';

/** What the editor holds. The look is shared: every mode draws it, and each mode with a file has its own copy. */
export interface EditorFields extends ProjectLook, ClipSelection {
  mode: ProjectMode;

  queue: readonly QueueClip[];
  history: UndoHistory<ClipEditSnapshot>;

  /** What the stage shows for the watermark's picture. */
  wmPreviewUrl: string | null;
  /** What the style panel edits, and which of its colours. */
  selectedEl: OverlayElement;
  selectedChannel: ColourChannel;
  /** What is selected on the stage. */
  stageSel: OverlayElement | null;

  /** The same for every mode, and in no project file. */
  resolution: Resolution;
  bitrate: Bitrate;
  fps: FrameRate;

  /** The account's saved styles, in the user's order. */
  customPresets: readonly StylePreset[];
}

export type EditorState = EditorFields &
  QueueOperations &
  ClipEditOperations &
  SelectionOperations &
  TitleOperations &
  TextLookOperations &
  WatermarkOperations &
  SettingsOperations &
  StyleOperations &
  SavedStyleOperations;

export type GetEditor = () => EditorState;
/** Merges a patch into the state; subscribers are notified only when a field really changes. */
export type SetEditor = (
  change: Partial<EditorFields> | ((state: EditorState) => Partial<EditorFields>),
) => void;

export const editorFields = (): EditorFields => ({
  mode: 'clips',
  queue: [],
  selectedClipId: null,
  selections: 0,
  selectedPieceId: null,
  playhead: 0,
  playing: false,
  history: emptyHistory(),
  style: 'Anton',
  caption: caption0(),
  title: title0(),
  watermark: wm0(),
  wmPreviewUrl: null,
  music: null,
  pictureLook: IDENTITY_LOOK,
  selectedEl: 'caption',
  selectedChannel: 'text',
  stageSel: null,
  speakerTracking: true,
  slowZoom: false,
  trackingMode: DEFAULT_TRACKING_MODE,
  peopleCount: DEFAULT_PEOPLE_COUNT,
  punchAmount: DEFAULT_PUNCH,
  punchRhythm: DEFAULT_PUNCH_RHYTHM,
  tighten: DEFAULT_TIGHTEN,
  resolution: DEFAULT_RESOLUTION,
  bitrate: DEFAULT_BITRATE,
  fps: DEFAULT_FPS,
  customPresets: [],
});
