import type { CSSProperties } from 'react';

/** A placeholder title or watermark must be readable over any footage, whatever its look. */
export const GHOST_STYLE: CSSProperties = {
  padding: '0.2em 0.5em',
  borderRadius: '0.3em',
  background: 'rgb(0 0 0 / 0.45)',
  color: '#fff',
  opacity: 1,
  WebkitTextStroke: '0',
};
