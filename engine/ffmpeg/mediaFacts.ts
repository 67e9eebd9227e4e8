import { fileClock, probedNumber } from '../../shared/media/fileClock.ts';

/** The parts of ffprobe's answer that are read. */
export interface ProbeAnswer {
  streams?: ProbeStream[];
  format?: {
    duration?: string;
    start_time?: string;
    format_name?: string;
    tags?: Record<string, string>;
  };
}

interface ProbeStream {
  index: number;
  codec_type?: string;
  codec_name?: string;
  width?: number;
  height?: number;
  sample_aspect_ratio?: string;
  pix_fmt?: string;
  color_space?: string;
  color_transfer?: string;
  color_range?: string;
  field_order?: string;
  nb_frames?: string;
  r_frame_rate?: string;
  avg_frame_rate?: string;
  duration?: string;
  start_time?: string;
  channels?: number;
  tags?: { DURATION?: string };
  disposition?: { attached_pic?: number };
  side_data_list?: { rotation?: number }[];
}

export interface FrameRate {
  num: number;
  den: number;
}

export interface VideoFacts {
  index: number;
  codec: string;
  /** Pixels as ffmpeg hands them on: turned upright, not yet stretched to square. */
  width: number;
  height: number;
  /** Width of one pixel as a multiple of its height. */
  pixelAspect: number;
  pixelFormat: string;
  /** Whether ffmpeg turns or mirrors the stored frames. */
  turned: boolean;
  /** Where the file doesn't tell, what the browser takes it for: an export looks like its preview. */
  matrix: string;
  transfer: string;
  fullRange: boolean;
  interlaced: boolean;
  /** The rate its time stamps allow, and the one its frames really have: equal unless the rate varies. */
  frameRate: FrameRate;
  averageRate: FrameRate;
  /** When its last frame ends: sound often goes on for a little longer. */
  endSec: number;
  /** 0 when the container doesn't count them. */
  frames: number;
}

export interface AudioFacts {
  index: number;
  channels: number;
  durationSec: number;
}

/** The seconds of a video count from its first packet, like those of its words, waveform and filmstrip. */
export interface MediaFacts {
  /** 0 when the file doesn't tell. */
  durationSec: number;
  /** Where the file's own clock stands at its start. */
  startSec: number;
  /** Whether a seek lands on a key frame, and not just anywhere. */
  indexed: boolean;
  /** When the recording began by the camera's clock, where the file tells. */
  createdMs?: number;
  video: VideoFacts | null;
  audio: AudioFacts | null;
}

const ratio = (text: string | undefined, separator: string): FrameRate | null => {
  const [num, den] = (text ?? '').split(separator).map(Number);
  return num && den ? { num, den } : null;
};

function videoFacts(stream: ProbeStream, endSec: number): VideoFacts {
  const rotation = stream.side_data_list?.find((data) => data.rotation !== undefined)?.rotation ?? 0;
  const onItsSide = Math.abs(rotation) % 180 === 90;
  const [width, height] = [stream.width ?? 0, stream.height ?? 0];
  const sample = ratio(stream.sample_aspect_ratio, ':') ?? { num: 1, den: 1 };
  const pixelAspect = sample.num / sample.den;
  const fullRange = stream.color_range === 'pc';
  const rate = ratio(stream.r_frame_rate, '/') ?? ratio(stream.avg_frame_rate, '/') ?? { num: 30, den: 1 };
  return {
    index: stream.index,
    codec: stream.codec_name ?? '',
    width: onItsSide ? height : width,
    height: onItsSide ? width : height,
    pixelAspect: onItsSide ? 1 / pixelAspect : pixelAspect,
    pixelFormat: stream.pix_fmt ?? '',
    turned: rotation !== 0,
    matrix: stream.color_space ?? (fullRange || (stream.height ?? 0) < 720 ? 'smpte170m' : 'bt709'),
    transfer: stream.color_transfer ?? '',
    fullRange,
    interlaced: /^(tt|bb|tb|bt)$/.test(stream.field_order ?? ''),
    frameRate: rate,
    averageRate: ratio(stream.avg_frame_rate, '/') ?? rate,
    endSec,
    frames: probedNumber(stream.nb_frames, 0),
  };
}

export function parseProbe({ streams = [], format = {} }: ProbeAnswer): MediaFacts {
  const ofType = (type: string) => streams.filter((s) => s.codec_type === type);
  // A cover picture is a video stream of one frame.
  const video = ofType('video').find((s) => !s.disposition?.attached_pic && s.width && s.height);
  // The first, whichever is marked as default: the host takes it too (`FIRST_SOUND`).
  const audio = ofType('audio').find((s) => s.channels);
  const { startSec, durationSec, pictureSec } = fileClock(format, video, audio);
  const createdMs = Date.parse(format.tags?.creation_time ?? '');
  return {
    ...(createdMs > 0 && { createdMs }),
    durationSec,
    startSec,
    indexed: !/^mpeg(ts)?$/.test(format.format_name ?? ''),
    video: video ? videoFacts(video, pictureSec) : null,
    audio: audio
      ? {
          index: audio.index,
          channels: audio.channels ?? 0,
          durationSec: probedNumber(audio.duration, durationSec),
        }
      : null,
  };
}
