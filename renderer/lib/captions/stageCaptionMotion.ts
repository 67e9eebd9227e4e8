import {
  activeGroupAt,
  captionLineStarts,
  captionStates,
  leadCaptionStates,
} from '../../../shared/caption/captionStates.ts';
import { captionStills } from '../../../shared/caption/captionStills.ts';
import { karaokeWipes } from '../../../shared/looks/karaoke.ts';
import type { CaptionLook } from '../../../shared/records/looks.ts';
import type { CaptionPhrase } from '../../../shared/records/overlays.ts';
import { EXPORT_FPS } from './animKeyframes.ts';

/** Which words of a phrase are lit at `t`, and what the export's still plan animates then. */
export function stageCaptionMotion(phrase: CaptionPhrase, look: CaptionLook, t: number, fps = EXPORT_FPS) {
  const { anim, karaoke } = look;
  const group = karaoke ? activeGroupAt(phrase, t) : null;
  const stills = captionStills(
    leadCaptionStates(captionStates([phrase], karaoke)),
    captionLineStarts([phrase], karaoke),
    { anim, karaoke, wipes: karaokeWipes(look) },
    fps,
  );
  const current = stills.filter(({ state }) => state === (group?.index ?? 0));
  return {
    group,
    wordAnim: current.some(({ target }) => target === 'word'),
    lineAnim: stills.some(({ target }) => target === 'line'),
    wipe: current.some(({ paintT }) => paintT < 1),
  };
}
