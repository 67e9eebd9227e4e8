import sharp from 'sharp';
import type { OverlayOutput } from '../../shared/records/overlays.ts';
import { imageDataUrl } from '../media/imageDataUrl.ts';
import type { LayerImages } from './captureLayers.ts';

/** No larger than the frame: the page decodes it anew for each of its many stills. */
async function frameSized(path: string, { playW, playH }: OverlayOutput): Promise<string> {
  const picture = sharp(path)
    .autoOrient()
    .resize({ width: playW, height: playH, fit: 'inside', withoutEnlargement: true });
  const { hasAlpha } = await picture.metadata();
  const sized = hasAlpha ? picture.png() : picture.jpeg({ quality: 95, chromaSubsampling: '4:4:4' });
  const { data, info } = await sized.toBuffer({ resolveWithObject: true });
  return `data:image/${info.format};base64,${data.toString('base64')}`;
}

/** The pictures that an output shows. A reveal picture that can't be read is left out, a watermark's fails. */
export async function readImages(out: OverlayOutput): Promise<LayerImages> {
  const { watermark, imageReveal } = out;
  const images: LayerImages = {};
  if (watermark?.png) images.wmDataUrl = await imageDataUrl(watermark.png);
  if (imageReveal)
    try {
      images.revealDataUrl = await frameSized(imageReveal.png, out);
    } catch {
      console.warn(`overlayRender: reveal picture unreadable, exporting without it — ${imageReveal.png}`);
    }
  return images;
}
