import { videoDecodable } from '../../../shared/media/videoDecodable.ts';
import type { StreamFacts } from '../../../shared/records/media.ts';

const PLAYABLE_EXT: ReadonlySet<string> = new Set(['mp4', 'm4v', 'mov', 'webm']);
const PLAYABLE_A = new Set(['aac', 'mp3', 'opus', 'vorbis', 'flac']);
const HEVC_PIXFMT = new Set(['yuv420p', 'yuvj420p', 'yuv420p10le']);

/** Defaults for the decoder query when the probe reported nothing. */
const DEFAULT_LEVEL = 153;
const DEFAULT_BITRATE = 20_000_000;
const DEFAULT_FPS = 30;

const quarterTurn = (rotation: number): boolean => Math.abs((((rotation % 180) + 180) % 180) - 90) < 1;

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

/** Whether the browser plays a file without a complaint, but silently, or otherwise than its export. */
export const misplays = ({
  acodec,
  playsOtherwise,
}: Pick<StreamFacts, 'acodec' | 'playsOtherwise'>): boolean =>
  playsOtherwise === true || !(audioPlayable(acodec) || acodec?.startsWith('pcm_'));

export function hevcCodecString({ vcodec, vtag, profile, level }: StreamFacts): string | null {
  if (vcodec?.toLowerCase() !== 'hevc') return null;
  const tag = vtag?.toLowerCase() === 'hev1' ? 'hev1' : 'hvc1';
  return `${tag}.${profile?.includes('10') ? '2.4' : '1.6'}.L${level ?? DEFAULT_LEVEL}.B0`;
}

export type DecodingQuery = (
  configuration: MediaDecodingConfiguration,
) => Promise<{ supported: boolean; smooth: boolean }>;

const defaultQuery: DecodingQuery = async (configuration) => {
  if (!navigator.mediaCapabilities) throw new Error('no mediaCapabilities');
  return navigator.mediaCapabilities.decodingInfo(configuration);
};

/** What to ask the platform about an HEVC stream; null for any other, and for one of unknown size. */
function decodingConfig(facts: StreamFacts): { type: 'file'; video: VideoConfiguration } | null {
  const { width, height } = facts;
  const codec = hevcCodecString(facts);
  if (!codec || !width || !height) return null;
  const contentType = `video/mp4; codecs="${codec}"`;
  const [bitrate, framerate] = [facts.bitRate || DEFAULT_BITRATE, facts.fps || DEFAULT_FPS];
  return { type: 'file', video: { contentType, width, height, bitrate, framerate } };
}

const answers = new Map<string, Promise<boolean>>();

/** Whether this machine plays an HEVC picture smoothly; the platform is asked once about each kind. */
export async function canDecode(facts: StreamFacts, query = defaultQuery): Promise<boolean> {
  const config = decodingConfig(facts);
  if (!config) return false;
  const { contentType, width, height, framerate } = config.video;
  const key = `${contentType}|${width}x${height}|${framerate}`;
  const answer =
    answers.get(key) ??
    query(config).then(
      ({ supported, smooth }) => supported && smooth,
      () => false,
    );
  answers.set(key, answer);
  return answer;
}

/** "native-video-only": the picture plays directly, but the page can't play the sound. */
export type PlaybackVerdict = 'native' | 'native-video-only' | 'proxy';

/** Whether the page plays a file itself or through a proxy. `hevcOk` is the answer of `canDecode`. */
export function decidePlayback(
  facts: StreamFacts | null,
  hevcOk: boolean,
  alwaysProxy = false,
): PlaybackVerdict {
  if (!facts || alwaysProxy || !PLAYABLE_EXT.has(facts.ext?.toLowerCase() ?? '')) return 'proxy';
  if (facts.playsOtherwise) return 'proxy';
  const { vcodec, pixFmt, acodec } = facts;
  const picturePlays =
    vcodec?.toLowerCase() === 'hevc'
      ? hevcOk && (!pixFmt || HEVC_PIXFMT.has(pixFmt.toLowerCase()))
      : videoDecodable(vcodec, pixFmt);
  if (!picturePlays) return 'proxy';
  return audioPlayable(acodec) ? 'native' : 'native-video-only';
}
