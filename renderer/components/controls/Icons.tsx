import type { ReactNode } from 'react';
import './icons.css';

export interface IconProps {
  /** Width and height in pixels. */
  size?: number;
  className?: string;
}

/** The base of every glyph: a 16 × 16 grid, filled outlines in the colour of the text around it. */
export function Icon({ size = 16, className, children }: IconProps & { children: ReactNode }) {
  return (
    <svg
      className={className ? `ico ${className}` : 'ico'}
      width={size}
      height={size}
      viewBox="0 0 16 16"
      fill="currentColor"
      aria-hidden="true"
      focusable="false"
    >
      {children}
    </svg>
  );
}

/** A glyph of one outline; `mirror` turns it to point the other way. */
function Outline({ d, mirror, ...props }: IconProps & { d: string; mirror?: 'across' | 'down' }) {
  const flip = { across: 'matrix(-1 0 0 1 16 0)', down: 'matrix(1 0 0 -1 0 16)' };
  return (
    <Icon {...props}>
      <path fillRule="evenodd" transform={mirror && flip[mirror]} d={d} />
    </Icon>
  );
}

const BACK_ARROW =
  'M6.28 2.22a.75.75 0 0 1 0 1.06L4.31 5.25H9.5a4.25 4.25 0 0 1 0 8.5H6a.75.75 0 0 1 0-1.5h3.5a2.75 2.75 0 0 0 0-5.5H4.31l1.97 1.97a.75.75 0 1 1-1.06 1.06L1.97 6.53a.75.75 0 0 1 0-1.06l3.25-3.25a.75.75 0 0 1 1.06 0Z';
const CHEVRON_LEFT =
  'M10.28 3.22a.75.75 0 0 1 0 1.06L6.56 8l3.72 3.72a.75.75 0 1 1-1.06 1.06L4.97 8.53a.75.75 0 0 1 0-1.06l4.25-4.25a.75.75 0 0 1 1.06 0Z';
const CHEVRON_UP =
  'M3.22 10.28a.75.75 0 0 0 1.06 0L8 6.56l3.72 3.72a.75.75 0 1 0 1.06-1.06L8.53 4.97a.75.75 0 0 0-1.06 0L3.22 9.22a.75.75 0 0 0 0 1.06Z';

export const IconUndo = (props: IconProps) => <Outline {...props} d={BACK_ARROW} />;
export const IconRedo = (props: IconProps) => <Outline {...props} mirror="across" d={BACK_ARROW} />;
export const IconWand = (props: IconProps) => (
  <Outline
    {...props}
    d="M6.5 3.2c.5 3 1.3 3.8 4.3 4.3-3 .5-3.8 1.3-4.3 4.3-.5-3-1.3-3.8-4.3-4.3 3-.5 3.8-1.3 4.3-4.3ZM12.4 1c.25 1.5.65 1.9 2.1 2.1-1.45.25-1.85.65-2.1 2.1-.25-1.45-.65-1.85-2.1-2.1 1.45-.2 1.85-.6 2.1-2.1ZM12.2 10.4c.25 1.6.7 2 2.3 2.3-1.6.25-2.05.7-2.3 2.3-.25-1.6-.7-2.05-2.3-2.3 1.6-.3 2.05-.7 2.3-2.3Z"
  />
);
export const IconChevronLeft = (props: IconProps) => <Outline {...props} d={CHEVRON_LEFT} />;
export const IconChevronRight = (props: IconProps) => <Outline {...props} mirror="across" d={CHEVRON_LEFT} />;
export const IconChevronUp = (props: IconProps) => <Outline {...props} d={CHEVRON_UP} />;
export const IconChevronDown = (props: IconProps) => <Outline {...props} mirror="down" d={CHEVRON_UP} />;
export const IconPlus = (props: IconProps) => (
  <Outline
    {...props}
    d="M8 2.75a.75.75 0 0 1 .75.75v3.75h3.75a.75.75 0 0 1 0 1.5H8.75v3.75a.75.75 0 0 1-1.5 0V8.75H3.5a.75.75 0 0 1 0-1.5h3.75V3.5A.75.75 0 0 1 8 2.75Z"
  />
);
export const IconMinus = (props: IconProps) => (
  <Outline {...props} d="M3.5 7.25h9a.75.75 0 0 1 0 1.5h-9a.75.75 0 0 1 0-1.5Z" />
);
export const IconX = (props: IconProps) => (
  <Outline
    {...props}
    d="M4.28 3.22 8 6.94l3.72-3.72a.75.75 0 1 1 1.06 1.06L9.06 8l3.72 3.72a.75.75 0 1 1-1.06 1.06L8 9.06l-3.72 3.72a.75.75 0 0 1-1.06-1.06L6.94 8 3.22 4.28a.75.75 0 0 1 1.06-1.06Z"
  />
);
export const IconSound = (props: IconProps) => (
  <Outline
    {...props}
    d="M8.5 3.1v9.8a.6.6 0 0 1-1 .45L4.6 10.75H2.75A.75.75 0 0 1 2 10V6a.75.75 0 0 1 .75-.75H4.6l2.9-2.6a.6.6 0 0 1 1 .45ZM11.1 5.05a.75.75 0 0 1 1.05.12 4.6 4.6 0 0 1 0 5.66.75.75 0 0 1-1.18-.93 3.1 3.1 0 0 0 0-3.8.75.75 0 0 1 .13-1.05Z"
  />
);
export const IconCheck = (props: IconProps) => (
  <Outline
    {...props}
    d="M13.28 3.97a.75.75 0 0 1 0 1.06l-6.5 6.5a.75.75 0 0 1-1.06 0l-3-3a.75.75 0 0 1 1.06-1.06l2.47 2.47 5.97-5.97a.75.75 0 0 1 1.06 0Z"
  />
);
export const IconPlay = (props: IconProps) => (
  <Outline
    {...props}
    d="M4.5 3.3c0-.95 1.03-1.54 1.85-1.05l7.1 4.7a1.25 1.25 0 0 1 0 2.1l-7.1 4.7a1.22 1.22 0 0 1-1.85-1.05V3.3Z"
  />
);
export const IconPause = (props: IconProps) => (
  <Outline
    {...props}
    d="M4.5 2.5h1.75a.75.75 0 0 1 .75.75v9.5a.75.75 0 0 1-.75.75H4.5a.75.75 0 0 1-.75-.75v-9.5a.75.75 0 0 1 .75-.75ZM9.75 2.5h1.75a.75.75 0 0 1 .75.75v9.5a.75.75 0 0 1-.75.75H9.75a.75.75 0 0 1-.75-.75v-9.5a.75.75 0 0 1 .75-.75Z"
  />
);
export const IconPencil = (props: IconProps) => (
  <Outline
    {...props}
    d="M12.1 1.65a1.6 1.6 0 0 1 2.25 2.25L8.6 9.65l-2.5.62a.3.3 0 0 1-.37-.37l.62-2.5 5.75-5.75ZM4 2.75h4a.75.75 0 0 1 0 1.5H4.25v7.5h7.5V8a.75.75 0 0 1 1.5 0v4c0 .7-.55 1.25-1.25 1.25H4c-.7 0-1.25-.55-1.25-1.25V4c0-.7.55-1.25 1.25-1.25Z"
  />
);
const CHASING =
  'M8 2.25a5.75 5.75 0 0 1 4.5 2.17V3a.75.75 0 0 1 1.5 0v3.25a.75.75 0 0 1-.75.75H10a.75.75 0 0 1 0-1.5h1.45A4.25 4.25 0 0 0 3.83 7.2a.75.75 0 1 1-1.48-.27A5.75 5.75 0 0 1 8 2.25Z';
export const IconRestore = (props: IconProps) => (
  <Icon {...props}>
    <path d={CHASING} />
    <path transform="rotate(180 8 8)" d={CHASING} />
  </Icon>
);
export const IconCopy = (props: IconProps) => (
  <Outline
    {...props}
    d="M7.25 2h5.5C13.44 2 14 2.56 14 3.25v5.5c0 .69-.56 1.25-1.25 1.25H11v-1.5h1.5v-5h-5V5H6V3.25C6 2.56 6.56 2 7.25 2ZM3.25 6h5.5C9.44 6 10 6.56 10 7.25v5.5c0 .69-.56 1.25-1.25 1.25h-5.5C2.56 14 2 13.44 2 12.75v-5.5C2 6.56 2.56 6 3.25 6Zm.25 1.5v5h5v-5h-5Z"
  />
);
export const IconPin = (props: IconProps) => (
  <Outline
    {...props}
    d="M8 1.5a4.75 4.75 0 0 1 4.75 4.75c0 2.9-2.5 5.7-4.15 7.85a.75.75 0 0 1-1.2 0C5.75 11.95 3.25 9.15 3.25 6.25A4.75 4.75 0 0 1 8 1.5Zm0 2.9a1.85 1.85 0 1 0 0 3.7 1.85 1.85 0 0 0 0-3.7Z"
  />
);
export const IconMusic = (props: IconProps) => (
  <Outline
    {...props}
    d="M13.2 1.62a.6.6 0 0 1 .8.57v8.56a2.25 2.25 0 1 1-1.5-2.12V5.55L7 6.95v5.55a2.25 2.25 0 1 1-1.5-2.12V4.3c0-.3.2-.56.48-.64l7.22-2.04Z"
  />
);
export const IconScissors = (props: IconProps) => (
  <Outline
    {...props}
    d="M4 1.75a2.5 2.5 0 0 1 2.33 3.4L8 6.82l4.7-4.7a.9.9 0 0 1 1.27 1.27L6.33 11a2.5 2.5 0 1 1-1.06-1.06L6.94 8.1 5.27 6.4A2.5 2.5 0 1 1 4 1.75Zm0 1.5a1 1 0 1 0 0 2 1 1 0 0 0 0-2Zm0 7.9a1 1 0 1 0 0 2 1 1 0 0 0 0-2ZM9.98 8.8l3.99 3.99a.9.9 0 0 1-1.27 1.27l-3.99-3.99L9.98 8.8Z"
  />
);
export const IconTrash = (props: IconProps) => (
  <Outline
    {...props}
    d="M6.5 1.5h3c.69 0 1.25.56 1.25 1.25v.5h2.5a.75.75 0 0 1 0 1.5h-.56l-.6 8.33A1.5 1.5 0 0 1 10.6 14.5H5.4a1.5 1.5 0 0 1-1.5-1.42l-.6-8.33h-.55a.75.75 0 0 1 0-1.5h2.5v-.5c0-.69.56-1.25 1.25-1.25Zm.25 1.75h2.5V3h-2.5v.25ZM6.55 6.5a.6.6 0 0 1 .6.57l.2 4a.6.6 0 0 1-1.2.06l-.2-4a.6.6 0 0 1 .6-.63Zm2.9 0a.6.6 0 0 1 .6.63l-.2 4a.6.6 0 0 1-1.2-.06l.2-4a.6.6 0 0 1 .6-.57Z"
  />
);
