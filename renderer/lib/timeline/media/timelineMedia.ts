import { lumvex } from '../../../../bridge/client.ts';
import { fileVersionOf, replacedFiles } from '../../media/fileVersionOf.ts';
import { mediaAddress } from '../../media/mediaAddress.ts';
import { afterStage } from '../../media/stageFirst.ts';
import { createTimelineMediaCache } from './mediaCache.ts';

/** The one cache that every filmstrip and waveform of the page draws from. */
export const timelineMedia = createTimelineMediaCache<ImageBitmap>({
  async filmstrip(request) {
    await afterStage(request.path);
    return lumvex().timelineFilmstrip(request);
  },
  waveform: (path) => lumvex().timelineWaveform(path),
  // A bitmap stays decoded. An image element may be decoded again in the middle of a zoom.
  image: async (url) => createImageBitmap(await (await fetch(mediaAddress(url))).blob()),
  dispose: (image) => image.close(),
  check: fileVersionOf,
});
replacedFiles.subscribe(timelineMedia.forget);
