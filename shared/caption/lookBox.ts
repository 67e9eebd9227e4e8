import { streetTitleStyle } from '../looks/streetOverlays.ts';
import type { Style } from '../looks/style.ts';
import {
  BOX_FILTER_MOVED,
  caseTransform,
  familyStyle,
  fontClassName,
  lineBgStyle,
  PREFIX_STYLE,
  prefixFilter,
  textStyle,
  UNTYPED_STYLE,
  WM_RENDER_SIZE,
} from '../looks/textStyle.ts';
import { type WordPaint, wordPaint } from '../looks/wordPaint.ts';
import type { CaptionLook, TextLook, TitleLook } from '../records/looks.ts';
import { type MovingTarget, type Pose, poseStyle } from './animPose.ts';
import { pickEmoji } from './emoji.ts';
import { type TitlePart, titleLayout, typedSplit } from './titleLayout.ts';
import { type Direction, wordDirections } from './wordDirections.ts';

/** An element to draw, in plain form: the editor makes React elements of it, the overlay page DOM nodes. */
export interface LookNode {
  className?: string;
  style?: Style;
  /** Index of the word that this element shows. */
  word?: number;
  /** The word is being spoken. */
  lit?: boolean;
  children: (LookNode | string)[];
}

/** `scale`: the surface's scale times the box's own; `renderScale`: the surface's alone. Both 1 in an export. */
interface BoxScale {
  scale: number;
  renderScale: number;
}

const FULL_SIZE: BoxScale = { scale: 1, renderScale: 1 };

const classes = (...names: string[]): string => names.filter(Boolean).join(' ');

const boxStyle = (look: TextLook, { scale, renderScale }: BoxScale): Style => {
  const textTransform = caseTransform(look);
  return {
    ...textStyle(look, scale, renderScale),
    ...familyStyle(look),
    ...(textTransform && { textTransform }),
  };
};

const painted = (
  { style, className }: WordPaint,
  extra: Omit<LookNode, 'style' | 'className'>,
): LookNode => ({
  style,
  ...(className && { className }),
  ...extra,
});

/** A word drawn as a block has no direction: among words of both kinds it would change places while it is lit. */
const keepingItsPlace = (word: LookNode, direction?: Direction): LookNode =>
  direction && word.style?.display === 'inline-block'
    ? { style: { direction, unicodeBidi: 'embed' }, children: [word] }
    : word;

interface CaptionPicture {
  words: readonly { text: string; active: boolean }[];
  paintT?: number;
  pose?: Pose;
  poseTarget?: MovingTarget;
}

/** One line of captions in one of its pictures. */
export function captionBox(look: CaptionLook, picture: CaptionPicture, at: BoxScale = FULL_SIZE): LookNode {
  const { words, pose, poseTarget } = picture;
  const texts = words.map(({ text }) => text);
  const moved = pose && poseTarget ? poseStyle(pose, poseTarget, look) : undefined;
  const paints = wordPaint(
    look,
    texts,
    words.map(({ active }) => active),
    picture.paintT,
  );
  const directions = wordDirections(texts);
  const line: LookNode['children'] = words.flatMap(({ text, active }, word) => {
    const paint = paints[word]!;
    const style = active && poseTarget === 'word' ? { ...paint.style, ...moved } : paint.style;
    const node = painted({ ...paint, style }, { word, children: [text], ...(active && { lit: true }) });
    const placed = keepingItsPlace(node, directions?.words[word]);
    return word === 0 ? [placed] : [' ', placed];
  });
  const emoji = look.emojiOn ? pickEmoji(texts) : null;
  if (emoji) {
    const end: LookNode['children'] = [line.pop()!, ` ${emoji.emoji}`];
    // Else the emoji often stands alone in the last line. Among right-to-left words the block would change places.
    const together: LookNode = { style: { display: 'inline-block' }, children: end };
    line.push(...(directions ? end : [together]));
  }
  return {
    className: classes('cap-box', fontClassName(look)),
    style: {
      ...boxStyle(look, at),
      ...(directions && { direction: directions.line, unicodeBidi: 'isolate' }),
      ...(poseTarget === 'line' && moved),
    },
    children: [{ style: lineBgStyle(look), children: line }],
  };
}

/** The words of a title; with `typed`, characters after that many keep their place unseen. */
function titleText(look: TitleLook, text: string, prefix?: string, typed?: number): LookNode {
  const layout = titleLayout(text, { prefix, emojiOn: look.emojiOn });
  const split = (piece: TitlePart): LookNode['children'] => {
    const { shown, hidden } = typedSplit(piece, typed);
    return [...(shown ? [shown] : []), ...(hidden ? [{ style: UNTYPED_STYLE, children: [hidden] }] : [])];
  };
  const paints = wordPaint(look, layout.words);
  const words: LookNode = {
    children: layout.parts.flatMap((part): LookNode['children'] =>
      part.word === undefined
        ? split(part)
        : [painted(paints[part.word]!, { word: part.word, children: split(part) })],
    ),
  };
  const body: LookNode['children'] = [words, ...(layout.emoji ? split(layout.emoji) : [])];
  const filter = prefixFilter(look, prefix);
  return {
    style: lineBgStyle(look),
    children: [
      ...(layout.prefix ? [{ style: PREFIX_STYLE, children: split(layout.prefix) }] : []),
      ...(filter ? [{ style: { filter }, children: body }] : body),
    ],
  };
}

export function titleBox(look: TitleLook, text: string, typed?: number, at: BoxScale = FULL_SIZE): LookNode {
  const prefix = look.prefix || undefined;
  // Rows that somebody typed run each their own way. In one sentence, a row that begins with "iPhone" would turn around.
  const directions = text.includes('\n') ? null : wordDirections([prefix ?? '', ...text.split(/\s+/)]);
  return {
    className: classes('title-box', fontClassName(look)),
    style: {
      ...boxStyle(look, at),
      ...(directions && { direction: directions.line, unicodeBidi: 'isolate' }),
      ...(prefixFilter(look, prefix) && BOX_FILTER_MOVED),
    },
    children: [titleText(look, text, prefix, typed)],
  };
}

/** The question of a street interview: no prefix, never typed. */
export const streetTitleBox = (look: TextLook, text: string, at: BoxScale): LookNode => {
  const textTransform = caseTransform(look);
  return {
    className: classes('title-box', 'street-title', fontClassName(look)),
    style: {
      ...streetTitleStyle(look, at.scale, at.renderScale),
      ...(textTransform && { textTransform }),
    },
    children: [titleText(look as TitleLook, text)],
  };
};

export const watermarkBox = (
  { text, opacity, scale = 1 }: { text: string; opacity: number; scale?: number },
  surfaceScale = 1,
): LookNode => ({
  className: 'wm',
  style: {
    opacity,
    fontSize: Math.max(6, WM_RENDER_SIZE * scale * surfaceScale),
    whiteSpace: 'pre',
  },
  children: [text],
});
