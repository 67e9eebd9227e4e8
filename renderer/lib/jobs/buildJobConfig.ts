import { DEFAULT_TIGHTEN } from '../../../shared/cuts/tighten.ts';
import {
  DEFAULT_BITRATE,
  DEFAULT_FPS,
  DEFAULT_PEOPLE_COUNT,
  DEFAULT_RESOLUTION,
  DEFAULT_TRACKING_MODE,
} from '../../../shared/job/jobDefaults.ts';
import { clampLook, isIdentityLook } from '../../../shared/looks/pictureLook.ts';
import type { PeopleCount } from '../../../shared/records/framing.ts';
import type { CaptionLook, PictureLook, WatermarkLook } from '../../../shared/records/looks.ts';
import type { JobPictureLook, JobWatermark, RenderJob } from '../../../shared/records/renderJob.ts';
import type { RenderWords } from '../words/renderWords.ts';
import { maxPeopleForJob } from './framingOptions.ts';

type Given = 'mode' | 'outputDir' | 'api' | 'style' | 'title' | 'music';
/** What the user sets for an export. Were these optional, a launcher that forgot one would export the default. */
type Chosen = 'speakerTracking' | 'slowZoom' | 'trackingMode' | 'tighten' | 'resolution' | 'bitrate' | 'fps';
type Derived =
  'input' | 'captions' | 'maxPeople' | 'watermark' | 'pictureLook' | 'fillerWords' | 'reframeSynthetic';

type ChosenOrDefault = { [K in Chosen]: RenderJob[K] | null };
type Optional = {
  [K in keyof Omit<RenderJob, Given | Chosen | Derived | 'words'>]?: RenderJob[K] | null;
};

/** What a launcher knows of its export; what it leaves out, or gives as null, takes the defaults. */
export interface JobSettings extends Pick<RenderJob, Given>, ChosenOrDefault, Optional {
  inputPath: string;
  caption: CaptionLook;
  watermark: WatermarkLook | null | undefined;
  pictureLook: PictureLook | null | undefined;
  peopleCount: PeopleCount | null;
  fillerWords?: boolean;
  reframeSynthetic?: boolean;
}

/** Required with `words`: without the struck words, Tighten cuts hidden words out of the video as silence. */
type ShippedWords = { words?: null } | Pick<RenderWords, 'words' | 'struckWords'>;

/** The grade to burn in, or null when it would change nothing. */
export function jobLook(look: PictureLook | null | undefined): JobPictureLook | null {
  if (!look || isIdentityLook(look)) return null;
  const { preset: _, ...grade } = clampLook(look);
  return grade;
}

/** The watermark to burn in, or null when there is none to see. */
export function exportWatermark(look: WatermarkLook | null | undefined): JobWatermark | null {
  if (!look?.on) return null;
  const png = look.png || null;
  const text = look.text?.trim() ? look.text : null;
  return png || text
    ? { png, text, position: look.position, opacity: look.opacity, scale: look.scale ?? 1 }
    : null;
}

/** The record that describes one export to the host and the engine. */
export const buildJobConfig = (settings: JobSettings & ShippedWords): RenderJob => ({
  mode: settings.mode,
  input: settings.inputPath,
  outputDir: settings.outputDir,
  outputPath: settings.outputPath ?? null,
  api: settings.api,
  style: settings.style,
  captions: settings.caption,
  title: settings.title,
  music: settings.music,
  watermark: exportWatermark(settings.watermark),
  pictureLook: jobLook(settings.pictureLook),
  cache: settings.cache ?? true,
  reframe: settings.reframe ?? true,
  speakerTracking: settings.speakerTracking ?? true,
  slowZoom: settings.slowZoom ?? false,
  trackingMode: settings.trackingMode ?? DEFAULT_TRACKING_MODE,
  maxPeople: maxPeopleForJob(settings.peopleCount ?? DEFAULT_PEOPLE_COUNT),
  autoPlace: settings.autoPlace ?? false,
  trim: settings.trim ?? null,
  reframeTimeline: settings.reframeTimeline ?? null,
  words: settings.words ?? null,
  tighten: settings.tighten ?? DEFAULT_TIGHTEN,
  ...(settings.fillerWords && { fillerWords: true }),
  ...(settings.reframeSynthetic && { reframeSynthetic: true }),
  resolution: settings.resolution ?? DEFAULT_RESOLUTION,
  bitrate: settings.bitrate ?? DEFAULT_BITRATE,
  fps: settings.fps ?? DEFAULT_FPS,
  cutSpans: settings.cutSpans ?? null,
  imageReveal: settings.imageReveal ?? null,
  streetTitle: settings.streetTitle ?? null,
  ...(settings.pieces?.length && { pieces: settings.pieces }),
  ...(settings.struckWords?.length && { struckWords: settings.struckWords }),
});
