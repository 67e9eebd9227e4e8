/*
 * Draws the buttons that apply a look, each with a small picture of that look on a backdrop and
 * its name below. The preset's config goes through `withKnownLook` first; its title and caption
 * then go to `titleBox` and `captionBox`, with a scale that brings the text to a fixed pixel
 * height, and `LookView` draws the resulting node. In a `StyleCard` the caption also moves:
 * `useCardPlayback` says when, and a changing key remounts the sample so that its animation starts
 * over.
 */
import { type CSSProperties, useLayoutEffect, useMemo } from 'react';
import { ANIM_LABELS } from '../../../../shared/caption/animPose.ts';
import { captionBox, type LookNode, titleBox } from '../../../../shared/caption/lookBox.ts';
import { karaokeWipeCss, wipeAnimation } from '../../../../shared/looks/karaoke.ts';
import { withKnownLook } from '../../../../shared/looks/safeLooks.ts';
import type { CaptionLook, StylePreset, TextLook, TitleLook } from '../../../../shared/records/looks.ts';
import { ensureAnimKeyframes, stageAnimationStyle } from '../../../lib/captions/animKeyframes.ts';
import { addStyleRule } from '../../../lib/stage/addStyleRule.ts';
import { keepOverlayFocus } from '../../../lib/stage/stageInput.ts';
import { LookView } from '../../stage/LookView.tsx';
import { CardBackdrop } from './CardBackdrop.tsx';
import styles from './Cards.module.css';
import { useCardPlayback } from './useCardPlayback.ts';

const CARD_SAMPLE = ['Make', 'it', 'POP'];
const CARD_FONT_PX = 17;
const TITLE_CARD_SAMPLE = 'Watch it now';
const TITLE_LINE_PX = 11;
const TITLE_CARD_FONT_PX = 13;
/** The wipe's keyframes hold a look's colours, so a card can't share those of the stage. */
const CARD_WIPE = 'card-wipe';

/** The scale at which the look's text is `px` high. */
function scaleFor({ size }: TextLook, px: number) {
  // A size that is missing, 0 or below 1 counts as 1, so the division can't blow up. A look of
  // size 68 on a 17 px card gets 17 / 68 = 0.25.
  const scale = px / Math.max(1, size || 1);
  return { scale, renderScale: scale };
}

interface MiniatureProps {
  look: TextLook;
  node: LookNode;
  style?: CSSProperties | undefined;
  litStyle?: CSSProperties | undefined;
}

/**
 * The caller's `style` is spread last, so an animation wins over the node's own style and the
 * width limit.
 */
const Miniature = ({ look, node, style, litStyle }: MiniatureProps) => (
  <span
    className={node.className}
    style={{
      ...node.style,
      maxWidth: '100%',
      ...(look.blend === 'difference' && { mixBlendMode: 'difference' }),
      ...style,
    }}
  >
    <LookView node={node} litStyle={litStyle} />
  </span>
);

const CardTitleLine = ({ look, px }: { look: TitleLook; px: number }) => (
  <Miniature look={look} node={titleBox(look, TITLE_CARD_SAMPLE, undefined, scaleFor(look, px))} />
);

function CaptionSample({ look, playing }: { look: CaptionLook; playing: boolean }) {
  // A `wordsPerCaption` of 0 becomes undefined, and the slice then keeps all three words. With 2
  // it keeps "Make it", and `length` is that of the slice, so karaoke lights "it".
  const words = CARD_SAMPLE.slice(0, look.wordsPerCaption || undefined).map((text, index, { length }) => ({
    text,
    active: look.karaoke && index === length - 1,
  }));
  const keyframes = playing ? ensureAnimKeyframes(look) : null;
  const wipeRule = playing ? karaokeWipeCss(look, CARD_WIPE) : '';
  // A layout effect, so the rule is in place before the browser paints the moving card. What
  // `addStyleRule` returns serves as the cleanup; an empty rule adds nothing.
  useLayoutEffect(() => (wipeRule ? addStyleRule(wipeRule) : undefined), [wipeRule]);
  // The keyframes name one target, so either the whole line moves or the lit word does, and the
  // other gets null.
  const moving = (target: 'word' | 'line') => (keyframes?.target === target ? keyframes : null);
  return (
    <Miniature
      look={look}
      node={captionBox(look, { words }, scaleFor(look, CARD_FONT_PX))}
      style={stageAnimationStyle(moving('line'), 0)}
      litStyle={stageAnimationStyle(moving('word'), 0, wipeRule && wipeAnimation(0, CARD_WIPE))}
    />
  );
}

interface CardProps {
  preset: StylePreset;
  selected: boolean;
  onSelect(): void;
}

/**
 * `StyleCard` spreads its playback handlers after these props. The two sets share no names; a
 * shared one would silently replace the handler given here.
 */
const cardButton = ({ selected, onSelect }: CardProps) => ({
  className: styles.card,
  'aria-pressed': selected,
  onMouseDown: keepOverlayFocus,
  onClick: onSelect,
});

/** A look in miniature, drawn as the export draws it. */
export function StyleCard(props: CardProps) {
  const { name, config } = props.preset;
  // Hovering and each replay render the card again; the memo keeps the same look objects as long
  // as `config` is the same object.
  const { caption, title } = useMemo(() => withKnownLook(config), [config]);
  const { playing, replay, handlers } = useCardPlayback();
  return (
    <button type="button" title={`Apply the ${name} look`} {...cardButton(props)} {...handlers}>
      <CardBackdrop>
        <CardTitleLine look={title} px={TITLE_LINE_PX} />
        <CaptionSample key={playing ? replay : 'rest'} look={caption} playing={playing} />
      </CardBackdrop>
      <span className={styles.name}>
        {name}
        {caption.anim && caption.anim !== 'none' && <small> · {ANIM_LABELS[caption.anim].label}</small>}
      </span>
    </button>
  );
}

/**
 * Has no playback, and sets its line at 13 px instead of 11, as no caption shares the backdrop.
 */
export function TitleCard(props: CardProps) {
  const { name, config } = props.preset;
  const { title } = useMemo(() => withKnownLook(config), [config]);
  return (
    <button type="button" title={`Apply the ${name} title look`} {...cardButton(props)}>
      <CardBackdrop>
        <CardTitleLine look={title} px={TITLE_CARD_FONT_PX} />
      </CardBackdrop>
      <span className={styles.name}>{name}</span>
    </button>
  );
}
