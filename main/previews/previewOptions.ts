import { isRec } from '../../shared/general/typeGuards.ts';
import type { PreviewOptions } from '../../shared/records/preview.ts';

const MAX_SPEAKERS = 10;

const isValidSpeakerBound = (value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= 1 && (value as number) <= MAX_SPEAKERS;

/** Of what the page passes, only what a preview knows. */
export function parsePreviewOpts(raw: unknown): PreviewOptions {
  if (!isRec(raw)) return {};
  const { min, max } = isRec(raw.speakers) ? raw.speakers : {};
  return {
    ...(raw.profile === 'street' && { profile: raw.profile }),
    ...(raw.fillers === true && { fillers: raw.fillers }),
    ...(isValidSpeakerBound(min) && isValidSpeakerBound(max) && min <= max && { speakers: { min, max } }),
  };
}

/** Whether the words should say who speaks. Street asks for a number of voices instead. */
export const previewWantsLabels = ({ profile, speakers }: PreviewOptions): boolean =>
  profile !== 'street' && !speakers;
