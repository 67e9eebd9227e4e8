import {
  type HTMLAttributes,
  memo,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { useShallow } from 'zustand/shallow';
import { RENDER_W } from '../../../shared/looks/lookKeys.ts';
import { FONT_PAIRS } from '../../../shared/looks/lookValidation.ts';
import type { CaptionPhrase } from '../../../shared/records/overlays.ts';
import { observeElementBox } from '../../lib/canvas/observeElementBox.ts';
import { ensureFontLoaded } from '../../lib/fonts/fontRegistry.ts';
import type { Snap } from '../../lib/stage/overlayDrag.ts';
import { isShown, type OverlayElement } from '../../lib/stage/overlayElements.ts';
import { isStageClickAway } from '../../lib/stage/stageInput.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import styles from './OverlayStage.module.css';
import { CaptionOverlay, type CorrectWord } from './overlays/CaptionOverlay.tsx';
import { TitleOverlay } from './overlays/TitleOverlay.tsx';
import { WatermarkOverlay } from './overlays/WatermarkOverlay.tsx';
import { PictureLookBackdrop, PictureLookGrade } from './PictureLookLayers.tsx';
import { StageFrameContext } from './stageFrame.ts';

interface OverlayStageProps {
  className?: string | undefined;
  stageRef?: RefObject<HTMLDivElement | null>;
  playhead: number;
  /** The caption clock; the playhead by default. */
  captionTime?: number;
  phrase: CaptionPhrase | null;
  titleText: string;
  /** Overrides whether the title look is enabled. */
  titleOn?: boolean;
  captionLoading?: boolean;
  /** Where nobody speaks, nothing stands in for the caption. */
  noSampleCaption?: boolean;
  /** The title and a text watermark may be edited in place. */
  editText?: boolean;
  /** Forbids editing the title, and says why. */
  titleNoEditHint?: string | undefined;
  onCorrectWord?: CorrectWord | undefined;
  /** Where the exported video starts on the stage's timeline. */
  exportStart?: number;
  /** The export will burn no captions, so their backdrop isn't drawn either. */
  captionsOff?: boolean;
  /** Layers above the graded picture and below the caption backdrop. */
  extras?: ReactNode;
  badges?: ReactNode;
  /** The picture. */
  children: ReactNode;
}

// The stage is drawn again with every move of the playhead, and each drawing of an overlay measures its box.
const StillTitle = memo(TitleOverlay);
const StillWatermark = memo(WatermarkOverlay);

function useStageScale(stage: RefObject<HTMLElement | null>): number {
  const [scale, setScale] = useState(0.3);
  useLayoutEffect(() => {
    const box = { w: 0, h: 0 };
    const measure = () => box.w > 0 && setScale(box.w / RENDER_W);
    const stop = observeElementBox(stage.current!, box, measure);
    measure();
    return stop;
  }, [stage]);
  return scale;
}

/** Clears the selection on a press elsewhere, when its element is hidden, and when the stage goes away. */
function useDeselection(show: Record<OverlayElement, boolean>): void {
  const { selectStage } = useEditor.getState();
  const isSelectionHidden = useEditor(({ stageSel }) => stageSel !== null && !show[stageSel]);
  useEffect(() => {
    if (isSelectionHidden) selectStage(null);
  }, [isSelectionHidden, selectStage]);
  useEffect(() => {
    const onPress = ({ target }: PointerEvent) => isStageClickAway(target) && selectStage(null);
    window.addEventListener('pointerdown', onPress, true);
    return () => {
      window.removeEventListener('pointerdown', onPress, true);
      selectStage(null);
    };
  }, [selectStage]);
}

function useLookFonts(): void {
  const looks = useEditor(useShallow(({ caption, title }) => [caption, title]));
  useEffect(() => {
    for (const look of looks)
      for (const [family, file] of FONT_PAIRS) void ensureFontLoaded(look[family], look[file]);
  }, [looks]);
}

/** The 9:16 picture with everything that the export burns in, drawn by the export's own functions. */
export function OverlayStage(props: OverlayStageProps) {
  const { playhead, captionTime = playhead, editText = false, titleNoEditHint } = props;
  const ownRef = useRef<HTMLDivElement>(null);
  const stage = props.stageRef ?? ownRef;
  const scale = useStageScale(stage);
  const [snap, setSnap] = useState<Snap | null>(null);
  const frame = useMemo(() => ({ scale, setSnap }), [scale]);
  const show = useEditor(
    useShallow((state) => ({
      title: props.titleOn ?? isShown(state, 'title'),
      caption: isShown(state, 'caption'),
      wm: isShown(state, 'wm'),
    })),
  );
  useDeselection(show);
  useLookFonts();

  return (
    <div ref={stage} className={`${styles.stage} ${props.className ?? ''}`} data-stage>
      <StageFrameContext value={frame}>
        {props.children}
        <PictureLookGrade />
        {props.extras}
        <PictureLookBackdrop captionsOff={props.captionsOff} />
        <div className={styles.safeArea} />
        <div className={styles.verticalGuide} data-shown={snap?.v} />
        <div className={styles.horizontalGuide} data-shown={snap?.h} />
        {show.title && (
          <StillTitle
            text={props.titleText}
            editable={editText && titleNoEditHint === undefined}
            hint={titleNoEditHint}
            exportStart={props.exportStart ?? 0}
          />
        )}
        {show.caption && (props.phrase || !props.noSampleCaption) && (
          <CaptionOverlay
            phrase={props.phrase}
            captionTime={captionTime}
            playhead={playhead}
            loading={props.captionLoading ?? false}
            onCorrectWord={props.onCorrectWord}
          />
        )}
        {show.wm && <StillWatermark editable={editText} />}
        <div className={styles.badges}>{props.badges}</div>
      </StageFrameContext>
    </div>
  );
}

/** Fills the centre, and makes the stage inside it as large as fits. */
export const StageRoom = ({ children, ...events }: HTMLAttributes<HTMLDivElement>) => (
  <div className={styles.room} {...events}>
    {children}
  </div>
);

/** The stage's frame without a picture or overlays, for what says how to fill it. */
export const EmptyStage = ({ children }: { children?: ReactNode }) => (
  <div className={`${styles.stage} ${styles.empty}`}>{children}</div>
);
