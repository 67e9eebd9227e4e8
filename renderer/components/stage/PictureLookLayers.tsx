/*
 * Draws the picture look from the editor store as layers over the stage. PictureLookGrade has two
 * ways to do it: CSS backdrop filters, or a canvas from useSoftwareGrade that replaces them once
 * it has been painted. PictureLookBackdrop is separate and places a gradient band by the caption's
 * position.
 */
import {
  backdropBand,
  lookFillFuncs,
  lookGradeCss,
  type TransferFunc,
} from '../../../shared/looks/pictureLook.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import styles from './PictureLookLayers.module.css';
import { useSoftwareGrade } from './useSoftwareGrade.ts';

/**
 * Gives text that differs whenever the function's values differ. A slope of 0.9 with an intercept
 * of 0.05 gives "0.9_0.05", which the filter's id then carries as "0_9_0_05".
 */
const funcKey = (func: TransferFunc): string =>
  func.type === 'table' ? func.tableValues : `${func.slope}_${func.intercept}`;

/**
 * The tag name is put in a capitalised variable because JSX would take a lowercase one for a
 * literal element name.
 */
const FeFunc = ({ channel, func }: { channel: 'R' | 'G' | 'B'; func: TransferFunc }) => {
  const Element = `feFunc${channel}` as const;
  return <Element {...func} />;
};

/** The grade and the colour fill, over the picture beneath them. */
export function PictureLookGrade() {
  const look = useEditor((state) => state.pictureLook);
  const grade = lookGradeCss(look);
  const fill = lookFillFuncs(look.fill);
  const { canvas, isNeeded, isPainted } = useSoftwareGrade(look, Boolean(grade || fill));
  // A new name for every change: the browser keeps drawing a filter that it knows.
  const fillId =
    fill &&
    `look-fill-${fill
      .map(funcKey)
      .join('-')
      .replace(/[^\w-]/g, '_')}`;
  // The canvas is mounted as soon as it is needed but stays hidden until painted, and the filter
  // layers remain until that moment. Showing both would apply the grade twice; dropping the layers
  // earlier would flash the ungraded picture.
  return (
    <>
      {isNeeded && <canvas ref={canvas} className={styles.graded} hidden={!isPainted} />}
      {grade && !isPainted && <div className={styles.layer} style={{ backdropFilter: grade }} />}
      {fill && !isPainted && (
        <>
          <svg width="0" height="0" aria-hidden="true" className={styles.unseen}>
            <filter id={fillId} x="0" y="0" width="1" height="1" colorInterpolationFilters="sRGB">
              <feComponentTransfer>
                <FeFunc channel="R" func={fill[0]} />
                <FeFunc channel="G" func={fill[1]} />
                <FeFunc channel="B" func={fill[2]} />
              </feComponentTransfer>
            </filter>
          </svg>
          <div className={styles.layer} style={{ backdropFilter: `url("#${fillId}")` }} />
        </>
      )}
    </>
  );
}

/** The darker band behind the captions. */
export function PictureLookBackdrop({ captionsOff = false }: { captionsOff?: boolean | undefined }) {
  const { on, strength, size } = useEditor((state) => state.pictureLook.backdrop);
  const caption = useEditor((state) => state.caption);
  // Compares with false, so a caption look that leaves enabled undefined still gets its band.
  if (!on || captionsOff || caption.enabled === false) return null;
  const { topPct, heightPct } = backdropBand(caption.position.cy, size);
  return (
    <div
      className={styles.band}
      style={{
        top: `${topPct}%`,
        height: `${heightPct}%`,
        background: `linear-gradient(#0000, rgb(0 0 0 / ${strength}), #0000)`,
      }}
    />
  );
}
