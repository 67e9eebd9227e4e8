/** How much of its picture's width and height a shot has lost to the slow zoom by its end. */
export const SLOW_ZOOM_PUSH = 0.06;
