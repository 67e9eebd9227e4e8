/*
 * Splits a long transcript into sections and draws the paragraphs of those near the visible part.
 * An observer reports when a section comes near or leaves, and one that isn't drawn becomes an
 * empty box of its last known height, so the scroll position holds.
 */
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { WordRun } from '../../lib/transcript/paragraphs.ts';
import type { ChippedParagraph } from './ParagraphRow.tsx';

/** A transcript of up to this many words is drawn whole. */
const WHOLE_UP_TO_WORDS = 2000;
const SECTION_WORDS = 300;
const DRAWN_AHEAD = '600px 0px';
/** For the height of a section that was never drawn. */
const GUESS_PX = { word: 4.2, paragraph: 20 };

interface Section extends WordRun {
  paragraphs: ChippedParagraph[];
}

export function sectionsOf(paragraphs: readonly ChippedParagraph[]): Section[] {
  // `last` is a word's index: up to 1999 the limit is 2000 and one section takes everything.
  const size = (paragraphs.at(-1)?.last ?? 0) < WHOLE_UP_TO_WORDS ? WHOLE_UP_TO_WORDS : SECTION_WORDS;
  const sections: Section[] = [];
  for (const paragraph of paragraphs) {
    const open = sections.at(-1);
    // Paragraphs are kept whole. With a limit of 300, ones starting at words 0, 120 and 290 share
    // a section, and one starting at 310 opens the next.
    if (open && paragraph.first - open.first < size) {
      open.paragraphs.push(paragraph);
      open.last = paragraph.last;
    } else sections.push({ first: paragraph.first, last: paragraph.last, paragraphs: [paragraph] });
  }
  return sections;
}

interface TranscriptSectionProps {
  section: Section;
  scroller: RefObject<HTMLElement | null>;
  /** Drawn wherever it lies. */
  isNeeded: boolean;
  onDrawn(): void;
  children(paragraph: ChippedParagraph): ReactNode;
}

/** Some paragraphs that are drawn only near the visible part, and otherwise keep their room. */
export function TranscriptSection({
  section,
  scroller,
  isNeeded,
  onDrawn,
  children,
}: TranscriptSectionProps) {
  const { first, last, paragraphs } = section;
  const element = useRef<HTMLDivElement>(null);
  const [isNear, setNear] = useState(first === 0);
  // 300 words in 5 paragraphs are guessed at 300 × 4.2 + 5 × 20 = 1360 px.
  const height = useRef((last - first + 1) * GUESS_PX.word + paragraphs.length * GUESS_PX.paragraph);
  const isDrawn = isNear || isNeeded;

  useEffect(() => {
    const observer = new IntersectionObserver(
      (entries) => {
        // Several changes may arrive at once; the last is the current one.
        const { isIntersecting, boundingClientRect } = entries.at(-1)!;
        // A height of 0, as when the panel isn't displayed, keeps the earlier value.
        height.current = boundingClientRect.height || height.current;
        setNear(isIntersecting);
      },
      { root: scroller.current, rootMargin: DRAWN_AHEAD },
    );
    observer.observe(element.current!);
    return () => observer.disconnect();
  }, [scroller]);
  // Without dependencies, so it follows each render of a drawn section, before the browser paints.
  useLayoutEffect(() => {
    if (isDrawn) onDrawn();
  });

  return (
    <div ref={element} style={isDrawn ? undefined : { height: height.current }}>
      {isDrawn && paragraphs.map(children)}
    </div>
  );
}
