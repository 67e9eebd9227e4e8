import type { Span } from '../../../shared/records/time.ts';
import {
  type AdvanceStep,
  jumpLanding,
  nextPieceAfter,
  PIECE_EDGE,
  pieceAdvance,
  playJumps,
  RESTART_SEC,
  restingSeek,
  samePictureAt,
} from '../pieces/following.ts';
import { firstMasterAt, SEAM_SEC, spanAt } from '../pieces/masterTime.ts';
import { type MasterSpan, spansDuration } from '../pieces/pieces.ts';
import type { CutGuardHandle, OnSkip } from './cutGuard.ts';
import { hasRunOut } from './hasRunOut.ts';

type PlayedElement = Pick<HTMLMediaElement, 'currentTime' | 'duration' | 'paused' | 'play' | 'pause'> & {
  seeking?: boolean;
  ended?: boolean;
};

/** What plays: the clip's pieces end to end, and the cuts within them. Compared by identity. */
interface Played {
  clipId: string | null;
  spans: readonly MasterSpan[];
  cuts: readonly Span[];
}

interface PlayheadStore {
  playhead(): number;
  playing(): boolean;
  /** How far the preview copy is, null unless one is being made. */
  preparing(): number | null;
  /** Asks for a longer copy as soon as there is one that holds this second. */
  waitFor(sourceSec: number): void;
  setPlayhead(masterSec: number): void;
  setPlaying(playing: boolean): void;
}

/** How far the element may stand from the playhead before it is moved there at once. */
const SEEK_SEC = 0.3;
/** A piece's end is the start of the first frame that it no longer holds, so the last picture lies this much before. */
const LAST_FRAME_SEC = 0.002;

/**
 * Keeps one video element, the store's playhead and the cut guard together while pieces play end to end: the player of
 * Edit and Folder. Street's, which plays several files, is `lib/street/stage/cutPlayer.ts`.
 */
export function createPiecePlayer(store: PlayheadStore, guard: CutGuardHandle) {
  let element: PlayedElement | null = null;
  let now: Played = { clipId: null, spans: [], cuts: [] };
  let clock = store.playhead();
  /** What this player wrote to the store last; another value there is a seek from outside. */
  let published: number | null = null;
  let armed: (Played & { pieceId: string | null }) | null = null;

  const total = () => spansDuration(now.spans);
  const pieceAt = (masterSec: number) => spanAt(now.spans, masterSec)?.span.piece.id ?? null;
  const isWaiting = () => element !== null && hasRunOut(element, store.preparing());
  function advance(): AdvanceStep {
    const step = pieceAdvance(now.spans, clock, element?.currentTime ?? 0, total());
    // The playhead waits beyond the copy's end, where the element can't follow it yet.
    return isWaiting() && step.at < clock ? { kind: 'outside', at: clock } : step;
  }
  /** Where the element must stand to show a source second of the playhead. */
  const pictureAt = (sourceSec: number) =>
    clock > 0 && clock >= total() ? sourceSec - LAST_FRAME_SEC : sourceSec;

  function moveTo(masterSec: number, pieceId = pieceAt(masterSec)): void {
    clock = masterSec;
    published = masterSec;
    arm(pieceId);
    store.setPlayhead(masterSec);
  }

  function finish(): void {
    const end = total();
    const last = spanAt(now.spans, end);
    element?.pause();
    if (element && last && element.currentTime > last.sourceSec - LAST_FRAME_SEC)
      element.currentTime = last.sourceSec - LAST_FRAME_SEC;
    store.setPlaying(false);
    moveTo(end);
  }

  const onSkip: OnSkip = (to, kind) => {
    if (kind === 'end') finish();
    if (kind === 'end' || !armed?.pieceId) return;
    const landed = jumpLanding(now.spans, armed.pieceId, to, kind);
    if (landed.at >= total() - PIECE_EDGE) finish();
    else moveTo(landed.at, landed.pieceId);
  };

  /** Tells the guard what to skip while a piece plays. */
  function arm(pieceId: string | null): void {
    if (armed?.pieceId === pieceId && armed.spans === now.spans && armed.cuts === now.cuts) return;
    armed = { ...now, pieceId };
    guard.update(pieceId === null ? now.cuts : playJumps(now.spans, pieceId, now.cuts), onSkip);
  }

  function start(): void {
    if (isWaiting()) store.waitFor(spanAt(now.spans, clock)?.sourceSec ?? 0);
    else element?.play().catch(() => store.setPlaying(false));
  }

  /** Another file, or another place in it: what was playing plays on, and a copy too short to show the playhead must grow. */
  function goOn(): void {
    if (store.playing() || isWaiting()) start();
  }

  return {
    attach(next: PlayedElement | null): void {
      element = next;
    },

    /** Called after every render: the pieces, the cuts or the playhead may have changed. */
    follow(played: Played): void {
      const before = now;
      now = played;
      const playhead = store.playhead();
      if (store.playing() && element && !isWaiting() && armed?.pieceId && armed.spans !== now.spans) {
        const { pieceId } = armed;
        // Edited while playing: the same picture may stand elsewhere on the timeline now.
        const at = firstMasterAt(now.spans, element.currentTime, (span) => span.piece.id === pieceId);
        if (at !== null && at !== playhead) {
          moveTo(at, pieceId);
          return;
        }
      } else if (now.spans !== before.spans && now.clipId === before.clipId && playhead === clock) {
        const at = samePictureAt(before.spans, clock, now.spans);
        if (Math.abs(at - playhead) > SEAM_SEC) {
          moveTo(at);
          return;
        }
      }
      clock = playhead;
      if (playhead !== published) published = null;
      const isOurs = armed?.spans === now.spans && armed.cuts === now.cuts && playhead === published;
      arm(isOurs && armed ? armed.pieceId : pieceAt(playhead));
      const here = spanAt(now.spans, clock);
      // A scrub that broke off each seek with the next would never show a picture. `rest` makes up for the last one.
      const isBusy = element?.paused && element.seeking;
      if (element && here && !isBusy && Math.abs(element.currentTime - here.sourceSec) > SEEK_SEC)
        element.currentTime = pictureAt(here.sourceSec);
    },

    /** Seeks to the exact frame under the playhead once it has stopped moving. */
    rest(): void {
      const to = element?.paused ? restingSeek(now.spans, clock, element.currentTime) : null;
      if (element && to !== null) element.currentTime = pictureAt(to);
      if (element?.paused) goOn();
    },

    setPlaying(playing: boolean): void {
      if (!playing) element?.pause();
      if (!playing || !element) return;
      if (now.spans.length > 0) {
        if (clock >= total() - RESTART_SEC) moveTo(0);
        const here = spanAt(now.spans, clock);
        const step = advance();
        if (here && (step.kind !== 'within' || Math.abs(step.at - clock) > SEEK_SEC))
          element.currentTime = here.sourceSec;
      }
      // Paused before the first time update, the picture would stand ahead of the playhead, and a split beside it.
      published = clock;
      start();
    },

    onTimeUpdate(): void {
      if (!store.playing() || now.spans.length === 0) return;
      const { kind, at } = advance();
      if (kind === 'end') finish();
      else if (kind !== 'outside') moveTo(at);
    },

    onPause(): void {
      if (now.spans.length === 0 || published !== clock) return;
      const { kind, at } = advance();
      if (kind === 'within') moveTo(at);
    },

    onEnded(): void {
      if (!store.playing()) return;
      // The file's last time update has moved it on to the next piece already; going on again would skip that piece.
      if (isWaiting() || (element?.ended === false && now.spans.length > 0)) {
        start();
        return;
      }
      const next = nextPieceAfter(now.spans, clock, element?.currentTime);
      if (now.spans.length === 0) store.setPlaying(false);
      else if (!next) finish();
      if (!next) return;
      if (element) element.currentTime = next.sourceSec;
      moveTo(next.at);
      start();
    },

    onLoaded(): void {
      const here = spanAt(now.spans, clock);
      if (element && here) element.currentTime = pictureAt(here.sourceSec);
      goOn();
    },
  };
}
