import type { StreamFacts } from '../../../shared/records/media.ts';

export const PLAYABLE_EXT: ReadonlySet<string> = new Set(['mp4', 'm4v', 'mov', 'webm']);
const PLAYABLE_A = new Set(['aac', 'mp3', 'opus', 'vorbis', 'flac']);
const HEVC_PIXFMT = new Set(['yuv420p', 'yuvj420p', 'yuv420p10le']);

/** Defaults for the decoder query when the probe reported nothing. */
const DEFAULT_LEVEL = 153;
const DEFAULT_BITRATE = 20_000_000;
const DEFAULT_FPS = 30;

export const quarterTurn = (rotation: number): boolean => Math.abs((((rotation % 180) + 180) % 180) - 90) < 1;

/** The picture's size as it is shown: a phone stores an upright one lying on its side. */
export function displayDims({
  width,
  height,
  rotation,
}: Pick<StreamFacts, 'width' | 'height' | 'rotation'>): { width: number; height: number } | null {
  if (!width || !height) return null;
  return quarterTurn(rotation ?? 0) ? { width: height, height: width } : { width, height };
}

export const audioPlayable = (acodec: string | null): boolean =>
  acodec === null || PLAYABLE_A.has(acodec.toLowerCase());

export function hevcCodecString({ vcodec, vtag, profile, level }: StreamFacts): string | null {
  if (vcodec?.toLowerCase() !== 'hevc') return null;
  const tag = vtag?.toLowerCase() === 'hev1' ? 'hev1' : 'hvc1';
  return `${tag}.${profile?.includes('10') ? '2.4' : '1.6'}.L${level ?? DEFAULT_LEVEL}.B0`;
}

export type DecodingQuery = (
  configuration: MediaDecodingConfiguration,
) => Promise<{ supported: boolean; smooth: boolean }>;

export const defaultQuery: DecodingQuery = async (configuration) => {
  if (!navigator.mediaCapabilities) throw new Error('no mediaCapabilities');
  return navigator.mediaCapabilities.decodingInfo(configuration);
};

const answers = new Map<string, Promise<boolean>>();

/** Whether this machine plays an HEVC picture smoothly; the platform is asked once about each kind. */
export async function hevcDecodable(facts: StreamFacts, query = defaultQuery): Promise<boolean> {
  const { width, height, pixFmt } = facts;
  const codec = hevcCodecString(facts);
  if (!codec || !width || !height || (pixFmt && !HEVC_PIXFMT.has(pixFmt.toLowerCase()))) return false;
  const contentType = `video/mp4; codecs="${codec}"`;
  const framerate = facts.fps || DEFAULT_FPS;
  const key = `${contentType}|${width}x${height}|${framerate}`;
  const video = { contentType, width, height, bitrate: facts.bitRate || DEFAULT_BITRATE, framerate };
  const answer =
    answers.get(key) ??
    query({ type: 'file', video }).then(
      ({ supported, smooth }) => supported && smooth,
      () => false,
    );
  answers.set(key, answer);
  return answer;
}
