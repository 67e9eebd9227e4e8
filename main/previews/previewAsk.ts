import { isNum } from '../../shared/general/typeGuards.ts';
import { FIRST_SOUND } from '../../shared/media/firstSound.ts';
import { seekArgs } from '../../shared/media/seekArgs.ts';
import { PREVIEW_AUDIO_SEC, type PreviewOptions } from '../../shared/records/preview.ts';
import { isFiniteTrim } from '../paths/guards.ts';
import { parsePreviewOpts, previewWantsLabels } from './previewOptions.ts';

/** The part of a recording that is to be heard. */
export interface PreviewAsk {
  path: string;
  startSec: number;
  lengthSec: number;
  language: string;
  options: PreviewOptions;
}

/** What the page asks for, held to the longest stretch that is heard at once. */
export function previewAsk(
  path: string,
  durationSec: unknown,
  language: unknown,
  trim: unknown,
  options: unknown,
): PreviewAsk {
  const window = isFiniteTrim(trim) ? trim : null;
  const whole = isNum(durationSec) && durationSec > 0 ? durationSec : PREVIEW_AUDIO_SEC;
  return {
    path,
    startSec: Math.max(0, window?.start ?? 0),
    lengthSec: Math.min(PREVIEW_AUDIO_SEC, window ? window.end - window.start : whole),
    language: typeof language === 'string' ? language : '',
    options: parsePreviewOpts(options),
  };
}

/** Evens out the noise of a street. */
const STREET_VOICE_FILTER = 'highpass=f=80,afftdn=nf=-25,loudnorm=I=-16:TP=-1.5:LRA=11';
const STREET_PREVIEW_BITRATE = '64k';
/** Telling voices apart needs more of the sound than telling words. */
const LABELLED_PREVIEW_BITRATE = '64k';
const PLAIN_PREVIEW_BITRATE = '32k';

const bitrateFor = (options: PreviewOptions): string => {
  if (options.profile === 'street') return STREET_PREVIEW_BITRATE;
  return previewWantsLabels(options) ? LABELLED_PREVIEW_BITRATE : PLAIN_PREVIEW_BITRATE;
};

/** What ffmpeg gets to cut the sound out of the recording. */
export const previewAudioArgv = (
  { path, startSec, lengthSec, options }: PreviewAsk,
  output: string,
): string[] => [
  ...['-y', ...seekArgs(startSec), '-i', path, '-vn', ...FIRST_SOUND],
  ...(options.profile === 'street' ? ['-af', STREET_VOICE_FILTER] : []),
  ...['-ac', '1', '-ar', '16000', '-c:a', 'aac', '-b:a', bitrateFor(options)],
  ...['-t', String(lengthSec), output],
];

/** What goes with the sound. */
export function previewFormFields({
  lengthSec,
  language,
  options,
}: PreviewAsk): [name: string, value: string][] {
  const { profile, speakers, fillers } = options;
  const fields: [string, string | false | undefined][] = [
    ['durationSec', String(Math.round(lengthSec))],
    ['language', language || 'English'],
    ['speakers', speakers && JSON.stringify({ min: speakers.min, max: speakers.max })],
    ['profile', profile],
    ['labels', previewWantsLabels(options) && '1'],
    ['fillers', fillers && '1'],
  ];
  return fields.filter((field): field is [string, string] => Boolean(field[1]));
}

const KEY_TICKS_PER_SEC = 100;
const keyTicks = (sec: number): number => Math.round(sec * KEY_TICKS_PER_SEC);

/** Equal for requests of one account that have the same answer; `fingerprint` names the recording by its content. */
function previewCacheKey(
  fingerprint: string,
  startSec: number,
  lengthSec: number,
  language: string,
  options: PreviewOptions,
): string {
  const { profile, speakers, fillers } = options;
  const tags = [
    profile && `p=${profile}`,
    speakers && `sp=${speakers.min}-${speakers.max}`,
    previewWantsLabels(options) && 'l=1',
    fillers && 'f=1',
  ].filter(Boolean);
  return [fingerprint, keyTicks(startSec), keyTicks(lengthSec), language, ...tags].join(':');
}

/** What an answer is kept under; null without an account, or for a recording that can't be read. */
export async function previewKeyFor(
  accountScope: string | null,
  path: string,
  startSec: number,
  lengthSec: number,
  language: string,
  options: PreviewOptions,
  fingerprintOf: (path: string) => Promise<string>,
): Promise<string | null> {
  const fingerprint = accountScope && (await fingerprintOf(path).catch(() => null));
  return fingerprint
    ? `a=${accountScope}:${previewCacheKey(fingerprint, startSec, lengthSec, language, options)}`
    : null;
}
