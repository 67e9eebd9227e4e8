import { clamp } from '../../../shared/general/clamp.ts';

export type Rect = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>;

/** The red and blue weights of luma. */
const WEIGHTS = { bt709: [0.2126, 0.0722], bt601: [0.299, 0.114] } as const;

/** Clamps a level from −512 to 767 into a byte. */
const BYTE = Uint8Array.from({ length: 1280 }, (_, at) => clamp(at - 512, 0, 255));

const OPAQUE = 255 << 24;

let planes = new Uint8Array(0);

/** The factors that turn YUV into RGB, in 1024ths. */
function factorsOf({ matrix, fullRange }: VideoColorSpace) {
  const [kr, kb] = matrix === 'bt470bg' || matrix === 'smpte170m' ? WEIGHTS.bt601 : WEIGHTS.bt709;
  const chroma = (weight: number) => Math.round(2048 * weight * (fullRange ? 1 : 255 / 224));
  return {
    black: fullRange ? 0 : 16,
    luma: Math.round(1024 * (fullRange ? 1 : 255 / 219)),
    rv: chroma(1 - kr),
    gu: chroma((kb * (1 - kb)) / (1 - kr - kb)),
    gv: chroma((kr * (1 - kr)) / (1 - kr - kb)),
    bu: chroma(1 - kb),
  };
}

/**
 * Writes an I420 frame into `image`, with the whole picture at `box` and only the part inside `clip`. It converts just
 * the pixels that show, which takes a tenth of the time that `drawImage` needs without a graphics card.
 */
export async function sampleVideoFrame(
  frame: VideoFrame,
  image: ImageData,
  box: Rect,
  clip: Rect,
): Promise<void> {
  if (planes.length < frame.allocationSize()) planes = new Uint8Array(frame.allocationSize());
  const bytes = planes;
  const [y, u, v] = (await frame.copyTo(bytes)) as [PlaneLayout, PlaneLayout, PlaneLayout];
  const { width, height } = frame.visibleRect!;
  const { rotation = 0 } = frame as { rotation?: number };

  /** The first pixel of one axis of the image, and for each of its pixels the offsets into the planes. */
  function axis(start: 'left' | 'top', size: 'width' | 'height', walksColumns: boolean, backwards: boolean) {
    const from = Math.round(Math.max(0, clip[start], box[start]));
    const to = Math.round(Math.min(image[size], clip[start] + clip[size], box[start] + box[size]));
    const length = walksColumns ? width : height;
    const at = Int32Array.from({ length: Math.max(0, to - from) }, (_, index) => {
      const share = (from + index + 0.5 - box[start]) / box[size];
      return clamp(Math.floor((backwards ? 1 - share : share) * length - 0.5), 0, length - 2);
    });
    const luma = at.map((index) => index * (walksColumns ? 1 : y.stride));
    return { from, luma, chroma: at.map((index) => (index >> 1) * (walksColumns ? 1 : u.stride)) };
  }
  // A phone stores an upright picture on its side.
  const across = axis('left', 'width', rotation % 180 === 0, rotation === 90 || rotation === 180);
  const down = axis('top', 'height', rotation % 180 !== 0, rotation >= 180);

  const { black, luma, rv, gu, gv, bu } = factorsOf(frame.colorSpace);
  const pixels = new Uint32Array(image.data.buffer);
  const [lumaAcross, chromaAcross, stride, toV] = [across.luma, across.chroma, y.stride, v.offset - u.offset];
  for (let row = 0; row < down.luma.length; row++) {
    const [lumaRow, chromaRow] = [y.offset + down.luma[row]!, u.offset + down.chroma[row]!];
    const first = (down.from + row) * image.width + across.from;
    for (let column = 0; column < lumaAcross.length; column++) {
      const at = lumaRow + lumaAcross[column]!;
      // The mean of four, or fine patterns would flicker.
      const sum = bytes[at]! + bytes[at + 1]! + bytes[at + stride]! + bytes[at + stride + 1]!;
      const grey = (((sum - 4 * black) * luma) >> 2) + (512 << 10) + 512;
      const cb = bytes[chromaRow + chromaAcross[column]!]! - 128;
      const cr = bytes[chromaRow + chromaAcross[column]! + toV]! - 128;
      pixels[first + column] =
        OPAQUE |
        BYTE[(grey + rv * cr) >> 10]! |
        (BYTE[(grey - gu * cb - gv * cr) >> 10]! << 8) |
        (BYTE[(grey + bu * cb) >> 10]! << 16);
    }
  }
}
