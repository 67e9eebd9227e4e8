export type ImageTransition = 'swipeUp' | 'swipeDown' | 'swipeLeft' | 'swipeRight' | 'fadeIn' | 'zoomIn';

/** How the reveal picture enters, in the order in which it is offered. */
export const IMAGE_TRANSITIONS: readonly { key: ImageTransition; label: string; hint: string }[] = [
  { key: 'swipeUp', label: 'Swipe up', hint: 'Slides in from the bottom' },
  { key: 'swipeDown', label: 'Swipe down', hint: 'Slides in from the top' },
  { key: 'swipeLeft', label: 'Swipe left', hint: 'Slides in from the right' },
  { key: 'swipeRight', label: 'Swipe right', hint: 'Slides in from the left' },
  { key: 'fadeIn', label: 'Fade', hint: 'Fades in where it sits' },
  { key: 'zoomIn', label: 'Zoom', hint: 'Grows into place' },
];

export const DEFAULT_IMAGE_TRANSITION: ImageTransition = 'fadeIn';

export const isImageTransition = (value: unknown): value is ImageTransition =>
  IMAGE_TRANSITIONS.some(({ key }) => key === value);
