import type { ClipMetadata, ClipsProject } from '../shared/records/clipsProject.ts';
import type { EngineEvent } from '../shared/records/engineEvent.ts';
import type { FontFamily, LoadedFont, PresetFontFile } from '../shared/records/fonts.ts';
import type { PunchJob, ReframeTimeline } from '../shared/records/framing.ts';
import type {
  FilmstripRequest,
  FilmstripSheet,
  OnsetEnvelope,
  StreamFacts,
  WaveformSummary,
} from '../shared/records/media.ts';
import type {
  AudioCameraAnswer,
  CameraList,
  MulticamAnalysis,
  MulticamJob,
  RecutPick,
  RecutVerdict,
  SeedAnswer,
} from '../shared/records/multicam.ts';
import type { FaceScan, FaceScanRequest, FollowRequest, FollowResult } from '../shared/records/people.ts';
import type { PreviewAnswer, PreviewOptions, PreviewRefusal } from '../shared/records/preview.ts';
import type {
  MediaStat,
  ProjectMode,
  ProjectOpenResult,
  ProjectSaveAsResult,
  ProjectWriteResult,
} from '../shared/records/projectFile.ts';
import type { ClipsAnalysis, ClipsAnalyzeJob, RenderJob, StreetJob } from '../shared/records/renderJob.ts';
import type { RunEnding } from '../shared/records/runEnding.ts';
import type { StreetProject } from '../shared/records/streetProject.ts';
import type { Span } from '../shared/records/time.ts';
import type { PreviewWord } from '../shared/records/words.ts';
import { fileRequest, listener, local, note, request } from './kinds.ts';
import type {
  ApiReply,
  ApiRequest,
  DeviceBudget,
  LogEntry,
  MenuEntry,
  MusicFolder,
  PickedImage,
  ProjectCommand,
  StreetProgress,
} from './records/host.ts';

/**
 * Everything the page may ask of the host, and every event the host sends it. The page's object and the host's
 * handlers both derive from this table; each member's name is also the name of its message.
 */
export const LUMVEX = {
  // Files, dialogs and the system
  pickVideos: request<() => string[]>(),
  pickVideo: request<() => string | null>(),
  /** The empty text when cancelled. */
  pickSavePath: request<(defaultPath: string) => string>(),
  pickImage: request<() => PickedImage | null>(),
  imageDataUrl: fileRequest<(path: string) => string | null>(),
  /** The empty text for a file that lies on no disk. */
  pathForFile: local<(file: File) => string>(),
  pickAudio: request<() => string | null>(),
  pickMusicFolder: request<() => MusicFolder | null>(),
  /** Asks for a folder and answers its videos, or null when cancelled. Dropped paths give their folders' videos unasked. */
  pickVideoFolder: request<(dropped?: string[]) => string[] | null>(),
  outputDir: request<() => string>(),
  openExternal: request<(url: string) => void>(),
  showItemInFolder: fileRequest<(path: string) => void>(),
  /** The empty text when it opened, else what hindered it. */
  openPath: fileRequest<(path: string) => string>(),
  deviceBudget: request<() => DeviceBudget>(),

  // Logging, diagnostics and sign-in
  log: note<(entry: LogEntry) => void>(),
  copyDiagnostics: request<() => string>(),
  exportLogs: request<() => string>(),
  openLogFolder: request<() => string>(),
  apiFetch: request<(url: string, init?: ApiRequest) => ApiReply>(),
  getSessionToken: request<() => string>(),
  getDemoKey: request<() => string>(),
  googleAuthStart: request<() => boolean>(),
  googleAuthCancel: request<() => void>(),

  // Media, previews and engine runs
  probeDuration: fileRequest<(path: string, options?: { interactive?: boolean }) => number>(),
  firstFrame: fileRequest<(path: string) => string | null>(),
  clipsProbeStream: fileRequest<(path: string) => StreamFacts | null>(),
  clipsMakeProxy:
    request<
      (path: string, hash: string, durationSec: number, force?: boolean, nativeVideo?: boolean) => string
    >(),
  clipsProxyPath: fileRequest<(hash: string, path?: string) => string>(),
  clipsCancelProxy: request<(hash: string) => void>(),
  mediaUrl: fileRequest<(path: string, refresh?: boolean) => string>(),
  timelineFilmstrip: fileRequest<(request: FilmstripRequest) => FilmstripSheet | null>(),
  timelineWaveform: fileRequest<(path: string) => WaveformSummary | null>(),
  timelineOnsetEnvelope: fileRequest<(path: string) => OnsetEnvelope | null>(),
  previewCaptions:
    request<
      (
        path: string,
        durationSec: number,
        language: string,
        trim?: Span | null,
        options?: PreviewOptions,
      ) => PreviewAnswer | PreviewRefusal | null
    >(),
  previewReframe:
    fileRequest<
      (
        path: string,
        words: PreviewWord[],
        trim: Span | null,
        maxPeople: number | null,
        punch: PunchJob | null,
        /** `run` names the request, so that it can be cancelled by `reframeRunId`. */
        options?: { background?: true; speakers?: { parts: number[] | null }; run?: string },
      ) => ReframeTimeline | { dropped: true } | null
    >(),
  followPerson: fileRequest<(path: string, follow: FollowRequest, token: string) => FollowResult | null>(),
  cancelFollow: request<(token: string) => void>(),
  scanFaces: fileRequest<(path: string, scan: FaceScanRequest, token: string) => FaceScan | null>(),
  cancelFaceScan: request<(token: string) => void>(),
  startRender: fileRequest<(job: RenderJob | StreetJob) => string>(),
  cancelRender: request<(runId: string) => void>(),

  // Fonts and sounds
  listFonts: request<() => FontFamily[]>(),
  ensureFont: request<(family: string) => LoadedFont>(),
  previewFont: request<(family: string) => string>(),
  readFont: request<(file: string) => string>(),
  presetFonts: request<() => PresetFontFile[]>(),
  pickFont: request<() => LoadedFont | null>(),
  typingTaps: request<() => ArrayBuffer | null>(),

  // Clips and Street records
  clipsHash: fileRequest<(path: string) => string>(),
  clipsLoadProject: request<(hash: string) => ClipsProject | null>(),
  clipsSaveProject: request<(project: ClipsProject, options?: { aside?: boolean }) => void>(),
  streetLoadProject: request<(hash: string) => StreetProject | null>(),
  streetSaveProject: request<(project: StreetProject, options?: { aside?: boolean }) => void>(),
  clipsWriteMetadata: fileRequest<(videoPath: string, metadata: ClipMetadata) => string | null>(),
  clipsAnalyze: fileRequest<(job: ClipsAnalyzeJob) => string>(),
  clipsReadAnalysis: request<(path: string) => ClipsAnalysis>(),

  // Multi-camera
  multicamAnalyze: fileRequest<(job: MulticamJob, options?: { recut?: true }) => string>(),
  multicamHasTranscript: fileRequest<(cameras: CameraList) => boolean | 'unreadable'>(),
  multicamRecutCheck: fileRequest<(cameras: CameraList, pick?: RecutPick) => RecutVerdict>(),
  multicamRender: fileRequest<(job: MulticamJob) => string>(),
  multicamReadAnalysis: fileRequest<(cameras: CameraList) => MulticamAnalysis | null>(),
  multicamNudgeOffset:
    fileRequest<(cameras: CameraList, camera: number, seconds: number) => MulticamAnalysis | null>(),
  multicamSetAudioCamera: fileRequest<(cameras: CameraList, leadPath: string) => AudioCameraAnswer>(),
  multicamOutputPath: fileRequest<(cameras: CameraList) => string>(),
  multicamSeedAnalysis: request<(handle: string, cameras: CameraList) => SeedAnswer>(),
  multicamMasterFresh: fileRequest<(job: MulticamJob) => boolean>(),
  multicamExportMaster: fileRequest<(job: MulticamJob, destination: string) => 'copied' | 'stale'>(),
  multicamEngineOrder: fileRequest<(cameras: CameraList) => string[]>(),
  multicamMeasure: fileRequest<(cameras: CameraList) => number | null>(),
  multicamMeasureStop: fileRequest<(cameras: CameraList) => void>(),

  // Project files: the page holds opaque handles, the host every path
  projectSaveAs: request<(mode: ProjectMode, draft: string) => ProjectSaveAsResult | null>(),
  projectWrite: request<(handle: string, draft: string) => ProjectWriteResult>(),
  projectOpen: request<() => ProjectOpenResult | null>(),
  projectOpenPath: request<(path: string) => ProjectOpenResult>(),
  projectLocate: request<(name: string) => string | null>(),
  projectActive: note<(handle: string | null) => void>(),
  mediaStat: request<(paths: string[]) => MediaStat[]>(),
  projectReady: note<(ready: boolean) => void>(),
  projectFlushed: note<(flushId: number) => void>(),

  // Host events
  onProgress: listener<[event: EngineEvent]>(),
  onEngineSettled: listener<[]>(),
  onStreetProgress: listener<[progress: StreetProgress]>(),
  onAuthCompleted: listener<[signedIn: boolean]>(),
  onDeepLink: listener<[url: string]>(),
  onProjectCommand: listener<[command: ProjectCommand]>(),
  /** `mayAsk`: somebody closes the window, which may stay open for a question. */
  onProjectFlush: listener<[flushId: number, mayAsk: boolean]>(),
  onProjectOpenFile: listener<[path: string]>(),
} as const;

/** What `window.lumvex`, whose members are fixed, has no place for. The page finds these under `hostExtras()`. */
export const EXTRAS = {
  /** Answers when the run that this backend job pays for has ended; null at once when there is none. */
  runEnding: request<(jobId: string) => RunEnding | null>(),
  /** The file for `clipsReadAnalysis` of a finished search, also one of an earlier start; null when it is gone. */
  clipsResultOf: request<(jobId: string) => string | null>(),
  /** Whether the last `probeDuration` or `clipsProbeStream` of a file ran out of time, and so says nothing of it. */
  probeWasLate: request<(path: string) => boolean>(),
  /** Changes whenever another file takes this one's place; null when it can't be read. */
  fileVersion: fileRequest<(path: string) => string | null>(),
  /** Where a clip may be exported without replacing a different one. */
  clipsFreePath: fileRequest<(videoPath: string, metadata: ClipMetadata) => string>(),
  /** The same path, or the first numbered one, at which nothing lies; `taken`: where others will write. */
  freeVideoPath: fileRequest<(videoPath: string, taken: string[]) => string>(),
  /** A file with the rig's master as it is now, which no later render replaces. */
  multicamEpisodeCopy: fileRequest<(cameras: CameraList) => string>(),
  /** What was done to the cut of the shoot that no project holds. The browser's storage is written too late for a power cut. */
  multicamMix: request<() => unknown>(),
  multicamSaveMix: request<(mix: object) => void>(),
  /** An export is about to be asked for: what draws its layers may start now. */
  prepareExport: note<() => void>(),
  /** Answers a flush in the place of `projectFlushed`: the page asks whether its window may close. */
  keepWindow: note<(flushId: number) => void>(),
  closeWindow: note<() => void>(),
  fileMenu: request<() => MenuEntry[]>(),
  chooseMenuEntry: note<(id: string) => void>(),
} as const;

export const BRIDGE = { ...LUMVEX, ...EXTRAS } as const;

export type BridgeTable = typeof BRIDGE;
export type BridgeMember = keyof BridgeTable;

type MembersOf<Kind extends string> = {
  [Name in BridgeMember]: BridgeTable[Name]['kind'] extends Kind ? Name : never;
}[BridgeMember];

export type RequestName = MembersOf<'request'>;
export type NoteName = MembersOf<'note'>;
export type EventName = MembersOf<'listener'>;
