/*
 * Edits the watermark of the open editor: its text or its image, its size and its opacity. The
 * values come from the editor store and each change goes straight back through the store's
 * setters, so the next render shows what was stored. A stored image path decides which half is
 * drawn, the picked file or the text field. Local state only covers what the field itself needs:
 * whether the user has typed yet, and whether the text ever held a line break.
 */
import { useState } from 'react';
import { lumvex } from '../../../bridge/client.ts';
import { WM_SCALE_MAX, WM_SCALE_MIN } from '../../../shared/looks/lookKeys.ts';
import { roundTo } from '../../../shared/looks/round.ts';
import { withoutSample } from '../../lib/looks/withoutSample.ts';
import { GHOST_TEXT } from '../../lib/stage/stageInput.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { Button } from '../controls/Button.tsx';
import { Row } from '../controls/Row.tsx';
import { Slider } from '../controls/Slider.tsx';
import { TextArea, TextField } from '../controls/TextField.tsx';
import { PickedFile } from '../style/PickedFile.tsx';
import styles from './Inspector.module.css';

export function WatermarkSettings() {
  const watermark = useEditor((state) => state.watermark);
  // A watermark stored without a scale counts as 1, so the slider still has a number to show.
  const { png, scale = 1, opacity } = watermark;
  // Somebody called "@yourhandles" comes past the sample, which would leave the field empty under their hands.
  const [isTyped, setIsTyped] = useState(false);
  // Until the first change the text passes through withoutSample; from then on it is shown exactly
  // as stored.
  const { text } = isTyped ? watermark : withoutSample(watermark);
  const previewUrl = useEditor((state) => state.wmPreviewUrl);
  const { setText, setWatermarkImage, clearWatermarkImage, setWmScale, setWmOpacity } = useEditor.getState();
  // Once it has held a line break it stays a text area: swapping the field would take the caret away.
  const [hadBreak, setHadBreak] = useState(false);
  // Set during the render: React renders again at once, before the single-line field reaches the
  // page. The check on hadBreak ends the loop.
  if (!hadBreak && text.includes('\n')) setHadBreak(true);
  const Field = hadBreak ? TextArea : TextField;

  async function pick(): Promise<void> {
    // Read before the dialog opens, so the image goes to the mode it was picked for even if the
    // mode changes meanwhile.
    const { mode } = useEditor.getState();
    const picked = await lumvex().pickImage();
    // With nothing picked the present watermark stays.
    if (picked) setWatermarkImage(picked.path, picked.dataUrl, mode);
  }

  return (
    <>
      {png ? (
        <PickedFile icon={previewUrl ? <img src={previewUrl} alt="" /> : 'IMG'} path={png}>
          <Button look="link" title="Choose a different watermark image" onClick={pick}>
            Replace image…
          </Button>
          <Button
            look="link"
            title="Remove the watermark image and show the text"
            onClick={clearWatermarkImage}
          >
            Use text instead
          </Button>
        </PickedFile>
      ) : (
        <div className={styles.stack}>
          <Field
            aria-label="Watermark text"
            placeholder={GHOST_TEXT.wm}
            value={text}
            onChange={(event: { target: { value: string } }) => {
              // Both updates land in one render, so the first typed text is already shown
              // unfiltered.
              setIsTyped(true);
              setText('wm', event.target.value);
            }}
          />
          <Button
            look="link"
            className={styles.link}
            title="Use an image as the watermark instead of text"
            onClick={pick}
          >
            Use an image instead…
          </Button>
        </div>
      )}
      <div className={styles.stack}>
        <Row label="Size">
          <Slider
            label="Watermark size"
            min={WM_SCALE_MIN}
            max={WM_SCALE_MAX}
            value={scale}
            onChange={(value) => setWmScale(roundTo(2, value))}
          />
        </Row>
        <Row label="Opacity">
          <Slider
            label="Watermark opacity"
            min={0}
            max={1}
            value={opacity}
            onChange={(value) => setWmOpacity(roundTo(2, value))}
          />
        </Row>
      </div>
    </>
  );
}
