import { lumvex } from '../../../bridge/client.ts';
import type { ClickSink } from './clickScheduler.ts';

const PREVIEW_TYPING_GAIN = 2;
/** The sound file holds this many taps back to back; consecutive clicks step through them. */
const TYPING_VARIANTS = 8;
const TYPING_VARIANT_STEP = 3;
const TYPING_SLOT_SAMPLES = 2400;
const TYPING_SAMPLE_RATE = 48_000;
const TAP_SEC = TYPING_SLOT_SAMPLES / TYPING_SAMPLE_RATE;

interface TypingAudio {
  context: AudioContext;
  /** Null until the file is decoded, and for good if that fails. */
  taps: AudioBuffer | null;
}

let shared: TypingAudio | null = null;

async function loadTaps(audio: TypingAudio): Promise<void> {
  const bytes = await lumvex().typingTaps();
  if (!bytes) throw new Error('the bundled typing taps could not be read');
  audio.taps = await audio.context.decodeAudioData(bytes);
}

/** Starts loading the taps, once per page. */
export function preloadTypingTaps(): void {
  if (shared || typeof AudioContext === 'undefined') return;
  shared = { context: new AudioContext(), taps: null };
  loadTaps(shared).catch((error) => console.warn('typing sound: the preview will type silently —', error));
}

export const playerVolume = (element: Pick<HTMLMediaElement, 'muted' | 'volume'> | null): number =>
  element ? (element.muted ? 0 : element.volume) : 1;

/** Plays clicks at the volume that `volume` gives at that moment. */
export function webAudioSink(volume: () => number, audio = shared): ClickSink {
  const sounding = new Set<AudioBufferSourceNode>();
  return {
    play(k, delaySec) {
      const gain = PREVIEW_TYPING_GAIN * volume();
      if (!audio?.taps || !(gain > 0)) return;
      const { context, taps } = audio;
      if (context.state === 'suspended') void context.resume();
      const tap = new AudioBufferSourceNode(context, { buffer: taps });
      const amplifier = new GainNode(context, { gain });
      tap.connect(amplifier).connect(context.destination);
      tap.onended = () => {
        amplifier.disconnect();
        sounding.delete(tap);
      };
      const slot = (TYPING_VARIANT_STEP * k) % TYPING_VARIANTS;
      tap.start(context.currentTime + delaySec, slot * TAP_SEC, TAP_SEC);
      sounding.add(tap);
    },
    cancel() {
      for (const tap of sounding) tap.stop();
      sounding.clear();
    },
  };
}
