/*
 * Draws the watermark as a picture when it has one with a preview address, and as text otherwise.
 * The text goes through `stageText` and `watermarkBox`, and a double-click swaps it for an
 * `InlineEdit` whose result is written to the store.
 */
import { useState } from 'react';
import { watermarkBox } from '../../../../shared/caption/lookBox.ts';
import { withoutSample } from '../../../lib/looks/withoutSample.ts';
import { GHOST_TEXT, stageText } from '../../../lib/stage/stageInput.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { GHOST_STYLE } from './ghostStyle.ts';
import { InlineEdit } from './InlineEdit.tsx';
import { Overlay } from './Overlay.tsx';

/** At scale 1, one pixel of the image is one pixel of the export's frame. */
function WmImage({ url, opacity, scale }: { url: string; opacity: number; scale: number }) {
  // The width stays unset until the image has loaded. After that, an image 400 pixels wide at
  // scale 0.5 is drawn 200 wide.
  const [naturalWidth, setNaturalWidth] = useState<number | null>(null);
  return (
    <img
      src={url}
      alt=""
      draggable={false}
      style={{ display: 'block', opacity, ...(naturalWidth !== null && { width: naturalWidth * scale }) }}
      onLoad={(event) => setNaturalWidth(event.currentTarget.naturalWidth)}
    />
  );
}

export function WatermarkOverlay({ editable }: { editable: boolean }) {
  const watermark = useEditor((state) => withoutSample(state.watermark));
  const previewUrl = useEditor((state) => state.wmPreviewUrl);
  const [editing, setEditing] = useState(false);
  const { png, opacity, scale = 1 } = watermark;
  // The address is also the image's key, so a new picture doesn't start with the natural width of
  // the last one.
  if (png && previewUrl)
    return (
      <Overlay el="wm" isPicture boxKey="picture" box={{ className: 'wm' }}>
        <WmImage key={previewUrl} url={previewUrl} opacity={opacity} scale={scale} />
      </Overlay>
    );

  // A picture without a preview address ends up here as a symbol. Editing is off for it, or the
  // symbol could be saved as the watermark's text.
  const { text, ghost } = stageText(png ? '🖼' : watermark.text, GHOST_TEXT.wm, editing);
  const { className, style } = watermarkBox({ text, opacity, scale });
  const commit = (typed: string) => {
    setEditing(false);
    useEditor.getState().setText('wm', typed);
  };
  return (
    <Overlay
      el="wm"
      ghost={ghost}
      box={{
        className,
        style: { ...style, ...(ghost && GHOST_STYLE) },
        onDoubleClick: editable && !png ? () => setEditing(true) : undefined,
      }}
    >
      {editing ? <InlineEdit label="Watermark text" text={text} onDone={commit} /> : text}
    </Overlay>
  );
}
