import { CAPTION_LEAD_SEC } from '../../../../shared/caption/captionStates.ts';
import { clamp } from '../../../../shared/general/clamp.ts';
import type { StageMedia } from '../../media/stageMedia.ts';
import { PIECE_SLACK, RESTART_SEC } from '../../pieces/following.ts';
import { type PlacedSpan, SEAM_SEC, spanAt } from '../../pieces/masterTime.ts';
import { CUT_LOOKAHEAD_SEC } from '../../player/cutGuard.ts';
import {
  clearFrame,
  liveFrameTime,
  publishFrame,
  seekPending,
  shouldPublish,
} from '../../player/frameClock.ts';
import { createFrameLoop, type FrameScheduler } from '../../player/frameLoop.ts';
import { hasRunOut } from '../../player/hasRunOut.ts';
import { kickOnMediaEvents } from '../../player/mediaEvents.ts';
import { advanceFrom, pieceAt } from '../advanceFrom.ts';

export type PlayedPiece = PlacedSpan & { sourceId: string };

interface CutPlayerHost {
  read(): { pieces: readonly PlayedPiece[]; totalSec: number; playhead: number; playing: boolean };
  mediaOf(sourceId: string): StageMedia;
  /** Asks for a longer preview copy as soon as there is one that holds this second. */
  waitFor(sourceId: string, sourceSec: number): void;
  captionKeyAt(masterSec: number): string;
  setPlayhead(masterSec: number): void;
  stopPlaying(): void;
  /** The element is about to lose its file. Until `onArrived` it may show anything, such as the next file's first frame. */
  onLeaving(): void;
  onArrived(): void;
  /** The element holds a frame of the piece under the playhead. */
  onFrame(): void;
}

export interface CutPlayer {
  /** To be called whenever anything that the host tells has changed. */
  sync(): void;
  stop(): void;
}

const HAVE_CURRENT_DATA = 2;

const goesOn = (piece: PlayedPiece, next: PlayedPiece | undefined): boolean =>
  next?.sourceId === piece.sourceId && Math.abs(next.start - piece.end) <= SEAM_SEC;

/**
 * Plays a cut of several files on one element, and is the frame clock's only writer. The player of one file's pieces, in
 * Edit and Folder, is `lib/player/piecePlayer.ts`.
 */
export function startCutPlayer(
  video: HTMLVideoElement,
  host: CutPlayerHost,
  scheduler?: FrameScheduler,
): CutPlayer {
  let url: string | null = null;
  let isArriving = false;
  let seen: ReturnType<CutPlayerHost['read']> | null = null;
  let captionKey = '';
  let edgeTimer: ReturnType<typeof setTimeout> | undefined;

  /** The player's own writes must not come back to it as seeks. */
  function write(playhead: number): void {
    seen = seen && { ...seen, playhead };
    host.setPlayhead(playhead);
  }

  function load(next: string | null): void {
    host.onLeaving();
    [url, isArriving] = [next, true];
    if (next) video.src = next;
    else {
      video.removeAttribute('src');
      video.load();
    }
  }

  /** Brings the element to the playhead; unless `always`, one that stands there already is left alone. */
  function place(always: boolean): void {
    const { pieces, playhead, playing } = host.read();
    const here = spanAt(pieces, playhead);
    const wanted = here && host.mediaOf(here.span.sourceId).url;
    const isNewFile = wanted !== url;
    if (isNewFile) load(wanted);
    if (!here || !url) return;
    const { start, end } = here.span;
    // The frame at a piece's very end is the first one that is cut.
    const target = clamp(here.sourceSec, start, Math.max(start, end - CUT_LOOKAHEAD_SEC));
    const now = video.currentTime;
    const isNear = playing ? !seekPending(target, now) : Math.abs(now - target) <= PIECE_SLACK;
    if (always || isNewFile || !isNear || now < start - SEAM_SEC || now >= end) video.currentTime = target;
  }

  function cross(piece: PlayedPiece, next: PlayedPiece): void {
    publishFrame(next.at);
    write(next.at);
    if (!goesOn(piece, next)) place(true);
  }

  function advance(piece: PlayedPiece): void {
    const { pieces, playhead, totalSec } = host.read();
    const next = pieces[pieces.indexOf(piece) + 1];
    const secondsLeft = piece.end - video.currentTime - (goesOn(piece, next) ? 0 : CUT_LOOKAHEAD_SEC);
    const isOver = video.ended || secondsLeft <= 0;
    const step = advanceFrom(pieces, playhead, isOver ? piece.end : video.currentTime, totalSec, true);
    if (step.kind === 'within') {
      const at = Math.max(piece.at, step.at);
      publishFrame(at);
      const key = host.captionKeyAt(at + CAPTION_LEAD_SEC);
      if (key !== captionKey || shouldPublish(playhead, at)) write(at);
      captionKey = key;
      // A covered window draws no frames, and plays on all the same.
      edgeTimer = setTimeout(run, secondsLeft * 1000);
    } else if (step.kind === 'boundary' && next) cross(piece, next);
    else if (step.kind !== 'outside') {
      publishFrame(totalSec);
      host.stopPlaying();
    }
  }

  const isSettled = (): boolean => url !== null && video.readyState >= HAVE_CURRENT_DATA && !video.seeking;

  function run(): void {
    clearTimeout(edgeTimer);
    const { pieces, playhead, playing } = host.read();
    const piece = pieceAt(pieces, playhead);
    if (!piece || !isSettled()) return;
    if (hasRunOut(video, host.mediaOf(piece.sourceId).preparing)) {
      host.waitFor(piece.sourceId, piece.start + playhead - piece.at);
      return;
    }
    if (isArriving) host.onArrived();
    isArriving = false;
    host.onFrame();
    if (!playing) return;
    advance(piece);
    // An element that has ended would start again at its file's beginning.
    if (video.paused && !video.ended && isSettled() && host.read().playing) playOrStop();
  }

  function playOrStop(): void {
    video.play().catch((error: Error) => {
      if (error.name !== 'AbortError') host.stopPlaying();
    });
  }

  function sync(): void {
    const [before, now] = [seen, host.read()];
    seen = now;
    const wasMoved = now.playhead !== before?.playhead;
    if (now.playing && !before?.playing && now.playhead >= now.totalSec - RESTART_SEC) write(0);
    else if (now.playing && wasMoved) publishFrame(now.playhead);
    else if (!now.playing && before?.playing) {
      video.pause();
      const shown = liveFrameTime();
      clearFrame();
      if (shown !== null && !wasMoved) write(shown);
    }
    const piece = pieceAt(now.pieces, host.read().playhead);
    const media = piece && host.mediaOf(piece.sourceId);
    if (
      wasMoved ||
      now.pieces !== before?.pieces ||
      now.playing !== before.playing ||
      (media?.url ?? null) !== url
    )
      place(false);
    if (now.playing && (!media || media.problem !== null)) host.stopPlaying();
    loop.kick();
  }

  const loop = createFrameLoop(run, () => host.read().playing, scheduler);
  const unlisten = kickOnMediaEvents([video], run);
  sync();
  return {
    sync,
    stop() {
      unlisten();
      loop.stop();
      clearTimeout(edgeTimer);
      video.pause();
      clearFrame();
    },
  };
}
