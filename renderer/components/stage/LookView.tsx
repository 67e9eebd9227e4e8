import { type CSSProperties, Fragment, type ReactNode } from 'react';
import '../../../shared/looks/looks.css';
import type { LookNode } from '../../../shared/caption/lookBox.ts';

interface LookViewProps {
  node: LookNode;
  /** Laid over the style of the words that are being spoken. */
  litStyle?: CSSProperties | undefined;
  /** Draws a word's content in place of its plain text. */
  renderWord?: ((word: number) => ReactNode) | undefined;
}

/** The content of a look's box; the caller draws the box itself from the node's class and style. */
export const LookView = ({ node, litStyle, renderWord }: LookViewProps): ReactNode =>
  node.children.map((child, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text have no identity but their place.
    <Fragment key={index}>
      {typeof child === 'string' ? (
        child
      ) : (
        <span
          className={child.className}
          style={child.lit ? { ...child.style, ...litStyle } : child.style}
          data-lit={child.lit}
        >
          {renderWord && child.word !== undefined ? (
            renderWord(child.word)
          ) : (
            <LookView node={child} litStyle={litStyle} renderWord={renderWord} />
          )}
        </span>
      )}
    </Fragment>
  ));
