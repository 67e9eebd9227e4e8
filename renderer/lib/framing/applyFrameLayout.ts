import type { FrameLayout, PaneTransform } from './frameLayout.ts';

/** A player's main video, its muted follower, and the panes that clip them. */
export interface PlayerElements {
  videoA: HTMLVideoElement;
  videoB: HTMLVideoElement;
  paneA: HTMLElement;
  paneB: HTMLElement;
}

function place({ style }: HTMLElement, at: PaneTransform | null): void {
  style.width = at ? `${at.width}px` : '';
  style.height = at ? `${at.height}px` : '';
  style.transform = at ? `translate(${at.tx}px, ${at.ty}px)` : '';
}

/** Starts or pauses a follower, only when it isn't in that state already. */
function setFollowerPlaying(video: HTMLVideoElement, playing: boolean): void {
  if (playing && video.paused) video.play().catch(() => {});
  else if (!playing && !video.paused) video.pause();
}

export function applyFrameLayout(elements: PlayerElements, layout: FrameLayout, t: number): void {
  const { videoA, videoB, paneA, paneB } = elements;
  place(videoA, layout.primary);
  paneA.style.inset = layout.paneA.inset;
  paneB.style.display = layout.paneB?.display ?? 'none';
  if (layout.paneB) {
    paneB.style.inset = layout.paneB.inset;
    place(videoB, layout.paneB.transform);
    // Seeking again on every frame while a seek is under way would never let it finish.
    if (layout.reseekSecondary && !videoB.seeking) videoB.currentTime = t;
  }
  setFollowerPlaying(videoB, layout.paneB !== null && layout.playSecondary);
}

export function resetFrameLayout({
  videoA,
  videoB,
  paneA,
  paneB,
}: { [Name in keyof PlayerElements]?: PlayerElements[Name] | null }): void {
  if (videoA) place(videoA, null);
  if (paneA) paneA.style.inset = '0';
  if (paneB) Object.assign(paneB.style, { display: 'none', inset: '' });
  if (!videoB) return;
  place(videoB, null);
  setFollowerPlaying(videoB, false);
}
