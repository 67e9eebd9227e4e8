/*
 * Plays the cut in a single video element and frames it. One player is started on mount: it reads
 * the store through `readCut`, reports back through callbacks, and is told of changes by a store
 * subscription. React draws the panes, the cover and the note around it. The callbacks are made
 * only once, so whatever changes between renders reaches them through the `latest` ref.
 */
import { useEffect, useMemo, useRef } from 'react';
import { docToTimeline } from '../../../../shared/framing/layoutDoc.ts';
import type { CaptionPhrase } from '../../../../shared/records/overlays.ts';
import { captionKey } from '../../../lib/captions/captionClock.ts';
import { streetLayoutKey } from '../../../lib/framing/layoutKeys.ts';
import { NO_MEDIA } from '../../../lib/media/stageMedia.ts';
import { setVideoEl } from '../../../lib/player/videoElements.ts';
import { assembledDuration, masterToSource } from '../../../lib/street/cut/assemble.ts';
import { captureFramedFace, thumbCheckDue } from '../../../lib/street/people/faceThumbs.ts';
import { type CutPlayer, startCutPlayer } from '../../../lib/street/stage/cutPlayer.ts';
import { holdPicture, releasePicture } from '../../../lib/street/stage/holdPicture.ts';
import { previewTimeFor } from '../../../lib/street/stage/previewTimeFor.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { useLayoutDoc } from '../../../store/framing/useLayoutDoc.ts';
import { piecesOf } from '../../../store/street/streetState.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { useSourceId, useStreetFraming } from '../../../store/street/useStreetPeople.ts';
import { FramedPanes } from '../../stage/FramedPanes.tsx';
import { StageNote } from '../../stage/StageNote.tsx';
import styles from './StreetStage.module.css';
import { useInterviewMedia } from './useInterviewMedia.ts';

const street = useStreet.getState;

/**
 * Reads the store at the moment of the call. The total is summed from the same pieces that are
 * returned, so the two agree.
 */
function readCut() {
  const { playhead, playing } = street();
  const pieces = piecesOf(street());
  return { pieces, totalSec: assembledDuration(pieces), playhead, playing };
}

/**
 * Returns the player's per-frame callback. The closure remembers when it last checked, which
 * spaces the checks out over the frames.
 */
function faceCatcher(video: HTMLVideoElement): () => void {
  let checkedMs = 0;
  return () => {
    const nowMs = performance.now();
    // Nothing is caught while the framing is being edited or while the video has no picture size
    // yet. `checkedMs` is set only past this point, so a skipped frame doesn't count as a check.
    if (street().framingOpen || video.videoWidth === 0 || !thumbCheckDue(nowMs, checkedMs, !video.paused))
      return;
    checkedMs = nowMs;
    // With no piece under the playhead, or no layout for its interview yet, `doc` is empty and
    // nothing is captured, though the check still counts.
    const here = masterToSource(piecesOf(street()), street().playhead);
    const doc = here && useLayoutDoc.getState().byClip[streetLayoutKey(here.sourceId)]?.doc;
    if (doc)
      captureFramedFace(
        here.sourceId,
        doc,
        video,
        previewTimeFor(video.currentTime, here.sourceSec, true),
        nowMs,
      );
  };
}

/** The stage's picture and sound: the cut, played from one interview to the next and framed. */
export function CutPicture({ phrases }: { phrases: readonly CaptionPhrase[] }) {
  const sourceId = useSourceId();
  const playing = useStreet((state) => state.playing);
  const editing = useStreet((state) => state.framingOpen);
  const doc = useStreetFraming(sourceId)?.doc;
  // No timeline is passed on while the framing is edited, because the boxes lie over the whole
  // picture.
  const timeline = useMemo(() => (doc && !editing ? docToTimeline(doc) : null), [doc, editing]);
  const { media, cantPlay, waitFor } = useInterviewMedia(sourceId);
  const shown = media[sourceId ?? ''] ?? NO_MEDIA;

  const picture = useRef<HTMLDivElement>(null);
  const cover = useRef<HTMLDivElement>(null);
  const video = useRef<HTMLVideoElement>(null);
  const player = useRef<CutPlayer>(null);
  const latest = useRef({ media, phrases, waitFor });
  // Written on each render, so that the player's callbacks see the present media and phrases
  // instead of those from the mount.
  latest.current = { media, phrases, waitFor };

  // The empty dependency list keeps one player for as long as the component is mounted. Refs are
  // filled before effects run, which is what the `!` relies on.
  useEffect(() => {
    const element = video.current!;
    const started = startCutPlayer(element, {
      read: readCut,
      mediaOf: (id) => latest.current.media[id] ?? NO_MEDIA,
      waitFor: (...moment) => latest.current.waitFor(...moment),
      // The karaoke setting is read from the editor on each call, so switching it needs no new
      // player.
      captionKeyAt: (masterSec) =>
        captionKey(latest.current.phrases, masterSec, useEditor.getState().caption.karaoke),
      setPlayhead: (masterSec) => street().setPlayhead(masterSec),
      stopPlaying: () => street().setPlaying(false),
      onLeaving: () => holdPicture(picture.current!, cover.current!),
      onArrived: () => releasePicture(cover.current!),
      onFrame: faceCatcher(element),
    });
    player.current = started;
    // `FramingEditor` finds the element under this name; the cleanup puts null there, so that
    // nobody holds on to an element that has left the page.
    setVideoEl('street', element);
    // The listener runs on store updates of whatever origin, including the playhead that the
    // player itself reports, so `sync` has to cope with being called often.
    const unsubscribe = useStreet.subscribe(started.sync);
    return () => {
      // Playing is switched off while the subscription still stands, so the player hears of it
      // through `sync` before it is stopped.
      street().setPlaying(false);
      unsubscribe();
      started.stop();
      setVideoEl('street', null);
    };
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a file arrived, or another face is framed.
  useEffect(() => player.current?.sync(), [media, doc]);

  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the "Edit frame" button does the same. */}
      <div
        ref={picture}
        className={styles.picture}
        onDoubleClick={() => doc && street().setFramingOpen(true)}
      >
        <FramedPanes
          src={shown.url ?? undefined}
          timeline={timeline}
          playing={playing}
          videoProps={{
            ref: video,
            // The player sets the source itself, together with the time to begin at.
            src: undefined,
            preload: 'auto',
            onError: cantPlay,
            // Of a picture in a format that it doesn't know, the browser plays the sound alone.
            onLoadedMetadata: ({ currentTarget }) => currentTarget.videoWidth === 0 && cantPlay(),
          }}
        />
      </div>
      <div ref={cover} className={styles.cover} data-blank={shown.url === null || undefined} hidden />
      <StageNote {...shown} />
    </>
  );
}
