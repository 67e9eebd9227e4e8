import { isRec } from '../../shared/general/typeGuards.ts';
import { PREVIEW_AUDIO_SEC } from '../../shared/records/preview.ts';
import type { TranscribeJob } from '../../shared/records/speech.ts';

const MAX_VOICES = 10;

interface PreviewForm {
  sound: File;
  durationSec: number;
  language: string;
  /** How many people may speak; when absent, words get no speaker labels. */
  voices?: TranscribeJob['voices'];
  fillers?: true;
}

const isCount = (value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= 1 && (value as number) <= MAX_VOICES;

function parseVoices(text: FormDataEntryValue | null): TranscribeJob['voices'] | null {
  try {
    const range: unknown = JSON.parse(String(text));
    const { min, max } = isRec(range) ? range : {};
    return isCount(min) && isCount(max) && min <= max ? { min, max } : null;
  } catch {
    return null;
  }
}

/** Parses the form fields sent with the audio; null when the form is not a valid preview request. */
export function parsePreviewForm(form: FormData): PreviewForm | null {
  const sound = form.get('file');
  const durationSec = Number(form.get('durationSec') ?? Number.NaN);
  if (!(sound instanceof File) || !(durationSec >= 0 && durationSec <= PREVIEW_AUDIO_SEC)) return null;
  // An interview always wants to know who says what, and sends no "labels".
  const wantsLabels = form.get('labels') === '1' || form.get('profile') === 'street';
  const voices = parseVoices(form.get('speakers')) ?? (wantsLabels && { min: 1, max: MAX_VOICES });
  return {
    sound,
    durationSec,
    language: String(form.get('language') ?? ''),
    ...(voices && { voices }),
    ...(form.get('fillers') === '1' && { fillers: true }),
  };
}
