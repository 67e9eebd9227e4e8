import type { FaceSample } from '../../shared/records/framing.ts';
import type { Span } from '../../shared/records/time.ts';

/** A face at a source second: its centre and height as fractions of the frame. */
interface SeenFace extends FaceSample {
  /** The gap between the lips as a fraction of the face's height; null when the face is too small or turned away. */
  mouth: number | null;
}

/** One person within one shot, without a long gap. */
export interface Sighting extends Span {
  /** The same number in every shot; 0 is who is seen longest and largest. */
  person: number;
  /** Index into the scan's shots. */
  shot: number;
  /** In order of time, `sampleFps` a second wherever the face could be seen. */
  samples: SeenFace[];
}

/** What is seen in stretches of a video. Times are source seconds. */
export interface Scan {
  /** The picture as it is shown, in square pixels. */
  width: number;
  height: number;
  sampleFps: number;
  /** The source's own cuts: the time of each shot's first frame. */
  cuts: number[];
  /** The scanned stretches, divided at the cuts. */
  shots: Span[];
  /** In order of their starts. */
  sightings: Sighting[];
}
