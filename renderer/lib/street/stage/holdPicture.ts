import { captureSize } from '../master/masterCapture.ts';

const HELD_PX = 1280;

function stillOf(video: HTMLVideoElement): HTMLCanvasElement {
  const { w, h } = captureSize(video.videoWidth, video.videoHeight, HELD_PX);
  const still = Object.assign(document.createElement('canvas'), { width: w, height: h });
  still.getContext('2d')?.drawImage(video, 0, 0, w, h);
  still.style.cssText = video.style.cssText;
  return still;
}

/** Copies what the panes show into `cover`, so that the stage doesn't flash while its player loads another file. */
export function holdPicture(picture: HTMLElement, cover: HTMLElement): void {
  // The player is still on its way from an earlier file, whose picture is held already.
  if (!cover.hidden) return;
  const shown = [...picture.querySelectorAll('video')].filter((video) => video.videoWidth > 0);
  cover.replaceChildren(
    ...shown.map((video) => {
      const pane = video.parentElement!.cloneNode() as HTMLElement;
      pane.append(stillOf(video));
      return pane;
    }),
  );
  cover.hidden = false;
}

export function releasePicture(cover: HTMLElement): void {
  cover.hidden = true;
  cover.replaceChildren();
}
