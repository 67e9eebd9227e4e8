/*
 * Draws the question's title and picture over the stage, each inside a `StreetOverlay` that moves
 * and resizes it. Both need a measurement first, the title from its rendered box and the picture
 * from its loaded pixels; until then the stored position and scale are used unfitted. The
 * picture's reveal is written straight to its element on each tick of the frame clock, without a
 * render. A press anywhere outside the overlays clears their shared selection.
 */
import { memo, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { streetTitleBox } from '../../../../shared/caption/lookBox.ts';
import { revealAt } from '../../../../shared/caption/revealPose.ts';
import { RENDER_H, RENDER_W } from '../../../../shared/looks/lookKeys.ts';
import { type BoxSize, clampBoxPos, fitTitle } from '../../../../shared/looks/placement.ts';
import { fitRevealBox, REVEAL_PICTURE_STYLE, revealCap } from '../../../../shared/looks/streetOverlays.ts';
import { liveFrameTime, subscribeFrame } from '../../../lib/player/frameClock.ts';
import { holdFor } from '../../../lib/street/setup.ts';
import { scaledBox, watchTitleBox } from '../../../lib/street/stage/watchTitleBox.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { useStreetInterview } from '../../../store/street/useStreetInterview.ts';
import { LookView } from '../../stage/LookView.tsx';
import { StreetOverlay } from './StreetOverlay.tsx';

/** Above the grade and below the captions' band, as in the export. */
const PICTURE_LAYER = { zIndex: 2 };

/**
 * `text` is the only prop, so `memo` spares the title the renders that each new playhead causes in
 * the parent.
 */
const VideoTitle = memo(function VideoTitle({ text }: { text: string }) {
  const { titlePos, titleScale } = useStreetInterview((state) => state.options);
  const look = useEditor((state) => state.title);
  const [unit, setUnit] = useState<BoxSize | null>(null);
  // One measurement serves for any scale, so a resize can ask for a size that hasn't been drawn
  // yet.
  const drawn = unit && ((scale: number) => scaledBox(unit, scale));
  // The fit applies to what is drawn here; the stored position and scale are not changed by it.
  const shown = drawn
    ? fitTitle(titlePos, titleScale, drawn(titleScale))
    : { pos: titlePos, scale: titleScale };
  const box = useRef<HTMLDivElement>(null);
  const drawnScale = useRef(shown.scale);
  // The measuring callback outlives single renders, so it reads the scale through this ref. It has
  // to be the fitted scale, the one the box is drawn with, and not the stored `titleScale`.
  drawnScale.current = shown.scale;

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new text or scale is measured afresh.
  useLayoutEffect(
    () =>
      watchTitleBox(box.current!, () => ({ titleScale: drawnScale.current, tiltDeg: look.tiltDeg }), setUnit),
    [look, text, titleScale],
  );

  const node = streetTitleBox(look, text, { scale: shown.scale, renderScale: 1 });
  return (
    <StreetOverlay
      el="title"
      label="Video title"
      {...shown}
      drawn={drawn}
      layerStyle={look.blend === 'difference' ? { mixBlendMode: 'difference' } : {}}
    >
      <div ref={box} className={node.className} style={node.style}>
        <LookView node={node} />
      </div>
    </StreetOverlay>
  );
});

/** In fractions of the frame. */
function pictureSize(natural: BoxSize, scale: number): BoxSize {
  // Natural pixels are divided by the frame's size: were the frame 1000 by 2000, a picture of 500
  // by 500 would be 0.5 by 0.25. If no fitted box comes back, the cap itself is the size.
  const cap = revealCap(scale);
  return fitRevealBox(natural.w / RENDER_W, natural.h / RENDER_H, cap.w, cap.h) ?? cap;
}

function QuestionPicture({ url, playhead }: { url: string; playhead: number }) {
  const options = useStreetInterview((state) => state.options);
  const { imagePos, imageScale, imageTransition } = options;
  const hold = holdFor(options);
  const [natural, setNatural] = useState<BoxSize | null>(null);
  const picture = useRef<HTMLImageElement>(null);

  // A layout effect, so the pose is set before the browser paints and the picture doesn't flash in
  // its unposed state.
  useLayoutEffect(() => {
    const pose = (masterSec: number): void => {
      // The clock can run past the hold before React takes the picture away; it is made
      // transparent for that while.
      if (picture.current)
        Object.assign(picture.current.style, revealAt(imageTransition, hold, masterSec) ?? { opacity: 0 });
    };
    // The clock's live time comes first, as the `playhead` prop may lag behind it; `??` lets a
    // live time of 0 count.
    pose(liveFrameTime() ?? playhead);
    return subscribeFrame(pose);
  }, [playhead, imageTransition, hold]);

  // Outside the reveal the whole overlay goes, handles included. The component itself stays
  // mounted, so the measured size is still there when the picture returns.
  if (!revealAt(imageTransition, hold, playhead)) return null;
  const drawn = natural && ((scale: number) => pictureSize(natural, scale));
  const size = drawn?.(imageScale) ?? revealCap(imageScale);
  // Sizes are fractions of the frame up to here and become render pixels on the image: a width of
  // 0.5 is half of `RENDER_W`.
  return (
    <StreetOverlay
      el="image"
      label="Question picture"
      pos={drawn ? clampBoxPos(imagePos, size) : imagePos}
      scale={imageScale}
      drawn={drawn}
      layerStyle={PICTURE_LAYER}
    >
      <img
        ref={picture}
        src={url}
        alt=""
        draggable={false}
        style={{
          ...REVEAL_PICTURE_STYLE,
          width: size.w * RENDER_W,
          height: size.h * RENDER_H,
          objectFit: 'contain',
        }}
        onLoad={({ currentTarget }) =>
          setNatural({ w: currentTarget.naturalWidth, h: currentTarget.naturalHeight })
        }
      />
    </StreetOverlay>
  );
}

function deselectOnPressElsewhere(): () => void {
  const onPress = ({ target }: PointerEvent): void => {
    if (!(target instanceof Element && target.closest('[data-overlay^="street-"]')))
      useStreetInterview.getState().selectStageEl(null);
  };
  // Listens in the capture phase, so it hears the press before the overlays do, and the
  // `stopPropagation` of a resize can't hide it.
  window.addEventListener('pointerdown', onPress, true);
  return () => window.removeEventListener('pointerdown', onPress, true);
}

/** The video's title and the question's picture, as the export burns them in. */
export function StreetStageOverlays({ playhead }: { playhead: number }) {
  const title = useStreetInterview((state) => state.options.questionTitle.trim());
  // Without an image path the result is falsy, even if a preview address is still in the store.
  // The address is also the key, so another picture starts unmeasured.
  const url = useStreetInterview((state) => state.options.referenceImagePath && state.previewUrl);
  useEffect(deselectOnPressElsewhere, []);
  return (
    <>
      {title && <VideoTitle text={title} />}
      {url && <QuestionPicture key={url} url={url} playhead={playhead} />}
    </>
  );
}
