/*
 * Plays a camera whose recording is split over several files. It fetches an address for every
 * file, then builds one SegmentFeed over two video elements and registers that with the parent as
 * if it were a single element. The feed is rebuilt only when the files or their places change; a
 * new end is passed to the feed that is already open. Any failed address or video ends in the
 * parent's onError.
 */
import { type SyntheticEvent, useEffect, useEffectEvent, useRef } from 'react';
import { lumvex } from '../../../../bridge/client.ts';
import { cameraFiles } from '../../../../shared/multicam/cameras.ts';
import type { AnalysedCamera } from '../../../../shared/records/multicam.ts';
import { mediaAddress } from '../../../lib/media/mediaAddress.ts';
import { hasPicture } from '../../../lib/multicam/mixer/cameraFeeds.ts';
import { feedSegments } from '../../../lib/multicam/mixer/feedSegments.ts';
import type { CameraElement } from '../../../lib/multicam/mixer/followClock.ts';
import { SegmentFeed } from '../../../lib/multicam/mixer/SegmentFeed.ts';

interface SegmentedCameraFeedProps {
  camera: AnalysedCamera;
  /** The master's end on the camera's own clock. */
  endSec: number;
  attach(element: CameraElement | null): void;
  onReady(element: CameraElement): void;
  onError(): void;
}

/** A camera of several files, played by two stacked video elements that take turns. */
export function SegmentedCameraFeed({ camera, endSec, attach, onReady, onError }: SegmentedCameraFeedProps) {
  const first = useRef<HTMLVideoElement>(null);
  const second = useRef<HTMLVideoElement>(null);
  const feed = useRef<SegmentFeed | null>(null);
  // Lets the effect and the feed reach the newest onError without making it a dependency, which
  // would reload the files on each render of the parent.
  const fail = useEffectEvent(onError);

  const open = useEffectEvent((urls: readonly string[]) => {
    // Both refs are set here: open runs only from a promise that the mounted effect still wants.
    const slots = [first.current!, second.current!] as const;
    // Opacity hides the waiting element while it stays in the page. Null hides both.
    const show = (shown: number | null) => {
      for (const [index, slot] of slots.entries()) slot.style.opacity = index === shown ? '1' : '0';
    };
    feed.current = new SegmentFeed({
      segments: feedSegments(camera),
      urls,
      slots,
      endSec,
      show,
      onError: () => fail(),
    });
    // The feed is registered before onReady, which restores the tile that it now belongs to.
    attach(feed.current);
    onReady(feed.current);
  });

  // In milliseconds: a nudge moves all files alike, and the last digits of their distances must not reload them.
  const places = feedSegments(camera).map(({ startSec, durationSec }) =>
    [startSec, durationSec].map((sec) => sec.toFixed(3)),
  );
  // A string compares by value, so a new camera record with the same files and places doesn't run
  // the effect again. Starts of 12.00001 and 12.00004 both become "12.000".
  const layout = JSON.stringify({ paths: cameraFiles(camera), places });
  useEffect(() => {
    const { paths } = JSON.parse(layout) as { paths: string[] };
    let isWanted = true;
    Promise.all(paths.map((path) => lumvex().mediaUrl(path))).then(
      (urls) => isWanted && open(urls.map(mediaAddress)),
      () => isWanted && fail(),
    );
    return () => {
      isWanted = false;
      // Without a feed nothing was attached, so there is nothing to take back. An open one is
      // detached before it is disposed of, so the clock isn't left holding a dead feed.
      if (!feed.current) return;
      attach(null);
      feed.current.dispose();
      feed.current = null;
    };
  }, [layout, attach]);

  // Does nothing until a feed is open; open passes the current end itself.
  useEffect(() => feed.current?.setEnd(endSec), [endSec]);

  const slot = {
    playsInline: true,
    preload: 'auto',
    muted: true,
    onLoadedMetadata: ({ currentTarget }: SyntheticEvent<HTMLVideoElement>) =>
      hasPicture(currentTarget) || onError(),
  };
  return (
    <>
      <video ref={first} {...slot} />
      <video ref={second} {...slot} />
    </>
  );
}
