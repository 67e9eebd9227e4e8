import { lumvex } from '../../../bridge/client.ts';
import { isUncPath } from '../../../shared/looks/lookValidation.ts';
import { useStreetInterview } from './useStreetInterview.ts';

/** A picture as a data URL, or null. Merely reading a network path would sign this user in at that machine. */
export const readPicture = async (path: string): Promise<string | null> =>
  isUncPath(path)
    ? null
    : lumvex()
        .imageDataUrl(path)
        .catch(() => null);

/** Fetches the preview of the picture that is set, unless another picture is chosen meanwhile. */
async function loadPreview(path: string): Promise<void> {
  const url = await readPicture(path);
  const { options, setReferenceImage } = useStreetInterview.getState();
  if (url && options.referenceImagePath === path) setReferenceImage(path, url);
}

/** The stage needs the preview also while no panel shows the picture. */
export function installRevealPreview(): void {
  const fetchIfMissing = (): void => {
    const { options, previewUrl } = useStreetInterview.getState();
    if (options.referenceImagePath && !previewUrl) void loadPreview(options.referenceImagePath);
  };
  useStreetInterview.subscribe(({ options, previewUrl }, before) => {
    if (options.referenceImagePath !== before.options.referenceImagePath || previewUrl !== before.previewUrl)
      fetchIfMissing();
  });
  fetchIfMissing();
}
