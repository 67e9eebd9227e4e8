/*
 * Holds the controls for the interview's picture: choosing it, previewing it, sizing it and
 * setting how long it shows. Each control reads its own part of the interview store and writes
 * back through that store's actions, so they can be used singly in the setup dialog or stacked
 * together in the setup card.
 */
import { MAX_HOLD_SEC, MIN_HOLD_SEC } from '../../../../shared/looks/streetOptions.ts';
import { UNDO_LABEL } from '../../../lib/undo/undoLabels.ts';
import { useStreetInterview } from '../../../store/street/useStreetInterview.ts';
import { Row } from '../../controls/Row.tsx';
import { Segmented } from '../../controls/Segmented.tsx';
import { Slider } from '../../controls/Slider.tsx';
import { Toggle } from '../../controls/Toggle.tsx';
import { DropTile } from '../../files/DropTile.tsx';
import styles from './setup.module.css';

const setup = useStreetInterview.getState;

/**
 * The keys are the scales themselves and lie 0.4 apart, so the 0.05 margins can't overlap: 1.05
 * still marks Medium, while 1.2 marks none. The tiny extra in the comparison is for floating
 * point, where 1.05 - 1 comes out slightly above 0.05.
 */
const IMAGE_SIZES = [
  { key: 0.6, label: 'Small' },
  { key: 1, label: 'Medium' },
  { key: 1.4, label: 'Large' },
];

/** The size that a scale is within 0.05 of; 0 marks none. */
const imageSizeOf = (scale: number): number =>
  IMAGE_SIZES.find(({ key }) => Math.abs(key - scale) <= 0.05 + 1e-9)?.key ?? 0;

/**
 * Picking the size already set returns early, so no edit is begun for nothing. Otherwise the edit
 * is begun under its undo label before the scale changes.
 */
function pickSize(scale: number): void {
  if (scale === setup().options.imageScale) return;
  setup().beginStageEdit(UNDO_LABEL.streetPictureSize);
  setup().setImageScale(scale);
}

export function ImageSizeControl() {
  const scale = useStreetInterview(({ options }) => options.imageScale);
  return (
    <>
      <Segmented
        label="Picture size"
        segments={IMAGE_SIZES}
        value={imageSizeOf(scale)}
        onPick={pickSize}
        fill
      />
      <p className={styles.note}>Drag the picture's corners on the video for any other size.</p>
    </>
  );
}

const STAYS = 'Stays on screen until the end';

export function ImageStayToggle() {
  const stays = useStreetInterview(({ options }) => options.imageStay);
  return (
    <Row label={STAYS}>
      <Toggle label={STAYS} on={stays} onClick={() => setup().setOptions({ imageStay: !stays })} />
    </Row>
  );
}

/**
 * Takes the first path and ignores the rest. An empty list passes null, the same value that
 * removes the picture.
 */
export const PictureTile = ({ label, size }: { label: string; size: 'compact' | 'row' }) => (
  <DropTile
    size={size}
    accept="image"
    label={label}
    onPaths={([path]) => setup().setReferenceImage(path ?? null, null)}
  />
);

/**
 * Without a preview address it shows the fallback text, or nothing when none was given.
 */
export function PicturePreview({ fallback }: { fallback?: string }) {
  const url = useStreetInterview((state) => state.previewUrl);
  return url ? <img className={styles.preview} src={url} alt="" /> : fallback && <p>{fallback}</p>;
}

/**
 * Draws nothing until a picture is chosen. The hold slider appears only while the picture isn't
 * set to stay, and its value is rounded to tenths, so 2.34 is stored as 2.3 and matches the label.
 */
export function StreetPictureControls() {
  const { referenceImagePath, imageStay, revealHoldSec } = useStreetInterview((state) => state.options);
  if (!referenceImagePath) return null;
  return (
    <div className={styles.stack}>
      <PicturePreview />
      <PictureTile size="row" label="Change picture" />
      <ImageSizeControl />
      <ImageStayToggle />
      {!imageStay && (
        <Row label={<span className="num">Shows for {revealHoldSec.toFixed(1)} s</span>}>
          <Slider
            label="How long the picture shows before it fades"
            min={MIN_HOLD_SEC}
            max={MAX_HOLD_SEC}
            value={revealHoldSec}
            onChange={(sec) => setup().setOptions({ revealHoldSec: Math.round(sec * 10) / 10 })}
          />
        </Row>
      )}
    </div>
  );
}
