import { clamp } from '../../../../shared/general/clamp.ts';
import { createFrameLoop, type FrameLoop, type FrameScheduler } from '../../player/frameLoop.ts';
import { kickOnMediaEvents } from '../../player/mediaEvents.ts';
import { type FeedSegment, nextSegmentAfter, segmentAt, segmentEnd } from './feedSegments.ts';
import { type CameraElement, needsResync, playQuietly } from './followClock.ts';

/** How far a playing file may be from where it should be before it is sought. */
const SLOT_TOLERANCE_SEC = 0.08;
const TIMEUPDATE_MS = 100;
/** The browser puts a paused element's decoder to sleep; this long before its file is due, a seek wakes it. */
const WAKE_AHEAD_SEC = 2;
/** An element takes about this long to get going, so the waiting one is started early. */
const START_AHEAD_SEC = 0.06;
const HAVE_METADATA = 1;
const HAVE_ENOUGH_DATA = 4;
const UNPLAYABLE = { code: 4, message: 'could not play' };

type FeedError = NonNullable<CameraElement['error']>;
type FeedSlot = CameraElement & { src: string };

interface SegmentFeedOptions {
  segments: readonly FeedSegment[];
  /** One for each segment. */
  urls: readonly string[];
  slots: readonly [FeedSlot, FeedSlot];
  endSec: number;
  /** Gets the index of the slot to show, or null for black. */
  show(slot: number | null): void;
  onError?(error: FeedError): void;
  now?(): number;
  /** A hidden window draws no frames, so a timer drives the feed too; 0 turns it off. */
  backgroundTickMs?: number;
  sched?: FrameScheduler;
}

/**
 * Plays a camera of several files as one video, over two video elements: one shows the present file while the other
 * waits at the first frame of the next. Between files it is black and silent, and keeps time by the page's clock.
 */
export class SegmentFeed extends EventTarget implements CameraElement {
  readonly #options: SegmentFeedOptions;
  readonly #now: () => number;
  readonly #loop: FrameLoop;
  readonly #unhook: (() => void)[];
  /** The segment that each slot has loaded, or -1. */
  readonly #held = [-1, -1];
  /** The slot on screen, or -1 in a gap. */
  #active = -1;
  /** Whether the waiting slot has been woken since it was parked. */
  #isAwake = false;
  #playing = false;
  /** The feed stood at `#base` seconds when the page's clock read `#baseAt`. */
  #base = 0;
  #baseAt = 0;
  #rate = 1;
  #muted = false;
  #lastUpdate = 0;
  #failed: FeedError | null = null;
  #endSec = 0;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(options: SegmentFeedOptions) {
    super();
    this.#options = options;
    this.#now = options.now ?? (() => performance.now());
    this.setEnd(options.endSec);
    this.#loop = createFrameLoop(
      () => this.#tick(),
      () => this.#playing,
      options.sched,
    );
    this.#unhook = options.slots.flatMap((slot, index) => {
      const on = (event: string, handle: () => void) => kickOnMediaEvents([slot], handle, [event]);
      return [
        on('ended', () => index === this.#active && this.#advance()),
        on('loadedmetadata', () => index === this.#active && this.#place(this.#base, true)),
        on('seeked', () => this.#emit('seeked')),
        on('error', () => this.#fail(slot.error ?? UNPLAYABLE)),
      ];
    });
    this.#place(0, true);
  }

  dispose(): void {
    this.#stop();
    this.#loop.stop();
    for (const unhook of this.#unhook) unhook();
  }

  get currentTime(): number {
    const shown = this.#shown();
    if (!shown) return this.#virtualTime();
    const { slot, segment } = shown;
    if (slot.readyState < HAVE_METADATA) return this.#base;
    return segment.startSec + clamp(slot.currentTime, 0, segment.durationSec);
  }

  set currentTime(cameraSec: number) {
    this.#place(Number.isFinite(cameraSec) ? clamp(cameraSec, 0, this.#endSec) : 0, true);
    this.#emit('seeking');
    queueMicrotask(() => this.#emit('seeked', 'timeupdate'));
  }

  get duration(): number {
    return this.#endSec;
  }

  get paused(): boolean {
    return !this.#playing;
  }

  get seeking(): boolean {
    return this.#shown()?.slot.seeking ?? false;
  }

  get ended(): boolean {
    return this.currentTime >= this.#endSec;
  }

  get error(): FeedError | null {
    return this.#failed;
  }

  get readyState(): number {
    return this.#shown()?.slot.readyState ?? HAVE_ENOUGH_DATA;
  }

  get muted(): boolean {
    return this.#muted;
  }

  set muted(muted: boolean) {
    this.#muted = muted;
    this.#tuneSlots();
  }

  get playbackRate(): number {
    return this.#rate;
  }

  set playbackRate(rate: number) {
    this.#rebase(this.currentTime);
    this.#rate = rate;
    this.#tuneSlots();
  }

  get preload(): CameraElement['preload'] {
    return this.#options.slots[0].preload;
  }

  set preload(preload: CameraElement['preload']) {
    for (const slot of this.#options.slots) slot.preload = preload;
  }

  async play(): Promise<void> {
    if (this.#failed) throw new Error("this camera's file could not be played");
    if (!this.#playing) {
      const cameraSec = this.currentTime;
      this.#playing = true;
      this.#place(cameraSec >= this.#endSec ? 0 : cameraSec, false);
      this.#emit('play', 'playing');
    }
    this.#loop.kick();
    const { backgroundTickMs = 250 } = this.#options;
    if (backgroundTickMs > 0) this.#timer ??= setInterval(() => this.#tick(), backgroundTickMs);
  }

  pause(): void {
    if (!this.#playing) return;
    this.#rebase(this.currentTime);
    this.#stop();
    this.#emit('pause', 'timeupdate');
  }

  /** The feed never ends before its last file does. */
  setEnd(endSec: number): void {
    this.#endSec = Math.max(0, endSec, ...this.#options.segments.map(segmentEnd));
  }

  #stop(): void {
    this.#playing = false;
    clearInterval(this.#timer);
    this.#timer = undefined;
    for (const slot of this.#options.slots) slot.pause();
  }

  #emit(...types: string[]): void {
    for (const type of types) this.dispatchEvent(new Event(type));
  }

  #shown(): { slot: FeedSlot; segment: FeedSegment } | null {
    const slot = this.#options.slots[this.#active];
    return slot ? { slot, segment: this.#options.segments[this.#held[this.#active]!]! } : null;
  }

  #virtualTime(): number {
    const elapsedSec = this.#playing ? Math.max(0, this.#now() - this.#baseAt) / 1000 : 0;
    return Math.min(this.#endSec, this.#base + elapsedSec * this.#rate);
  }

  #rebase(cameraSec: number): void {
    this.#base = cameraSec;
    this.#baseAt = this.#now();
  }

  #tuneSlots(): void {
    for (const [index, slot] of this.#options.slots.entries()) {
      slot.muted = this.#muted || index !== this.#active;
      slot.playbackRate = this.#rate;
    }
  }

  #fail(error: FeedError): void {
    if (this.#failed) return;
    this.#failed = error;
    this.pause();
    this.#emit('error');
    this.#options.onError?.(error);
  }

  /** True when the slot had to load it. */
  #load(slot: number, segment: number): boolean {
    if (this.#held[slot] === segment) return false;
    this.#held[slot] = segment;
    this.#options.slots[slot]!.src = this.#options.urls[segment]!;
    return true;
  }

  /** Puts the file that covers the time on screen, or black, and parks the next file in the other slot. */
  #place(cameraSec: number, forceSeek: boolean): void {
    const { segments, slots, show } = this.#options;
    this.#rebase(cameraSec);
    this.#isAwake = false;
    const index = segmentAt(segments, cameraSec);
    const segment = segments[index];
    if (segment) {
      const holder = this.#held.indexOf(index);
      this.#active = holder >= 0 ? holder : this.#active === 0 ? 1 : 0;
      const slot = slots[this.#active]!;
      const fileSec = cameraSec - segment.startSec;
      const isFresh = this.#load(this.#active, index);
      if (isFresh || forceSeek || needsResync(slot.currentTime, fileSec, SLOT_TOLERANCE_SEC))
        slot.currentTime = fileSec;
    } else this.#active = -1;

    show(segment ? this.#active : null);
    this.#tuneSlots();
    for (const [k, slot] of slots.entries())
      if (this.#playing && k === this.#active) playQuietly(slot);
      else slot.pause();

    const next = nextSegmentAfter(segments, segment?.startSec ?? cameraSec);
    if (next < 0) return;
    const waiting = segment ? 1 - this.#active : Math.max(0, this.#held.indexOf(next));
    if (this.#load(waiting, next) || slots[waiting]!.currentTime !== 0) slots[waiting]!.currentTime = 0;
  }

  #wakeNext(cameraSec: number): void {
    const { segments, slots } = this.#options;
    const next = nextSegmentAfter(segments, cameraSec);
    const slot = slots[this.#held.indexOf(next)];
    if (next < 0 || !slot) return;
    const dueInSec = segments[next]!.startSec - cameraSec;
    if (dueInSec <= START_AHEAD_SEC && slot.paused) playQuietly(slot);
    if (this.#isAwake || dueInSec > WAKE_AHEAD_SEC) return;
    this.#isAwake = true;
    slot.currentTime = 0;
  }

  #advance(): void {
    const shown = this.#shown();
    if (!shown) return;
    const { slot, segment } = shown;
    this.#place(Math.max(segmentEnd(segment), segment.startSec + slot.currentTime), false);
  }

  #tick(): void {
    if (!this.#playing) return;
    const cameraSec = this.currentTime;
    if (cameraSec >= this.#endSec) {
      this.pause();
      this.#rebase(this.#endSec);
      this.#emit('ended');
      return;
    }
    this.#wakeNext(cameraSec);
    const shown = this.#shown();
    if (shown) {
      if (shown.slot.ended || cameraSec >= segmentEnd(shown.segment)) this.#advance();
    } else if (segmentAt(this.#options.segments, cameraSec) >= 0) this.#place(cameraSec, false);
    if (this.#now() - this.#lastUpdate < TIMEUPDATE_MS) return;
    this.#lastUpdate = this.#now();
    this.#emit('timeupdate');
  }
}
