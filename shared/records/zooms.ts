type ZoomEase = 'snap' | 'smooth';
type ZoomOrigin = 'auto' | 'user';

/** A short punch-in over a stretch of source time. */
export interface Zoom {
  id: string;
  start: number;
  end: number;
  scale: number;
  ease: ZoomEase;
  origin: ZoomOrigin;
}
