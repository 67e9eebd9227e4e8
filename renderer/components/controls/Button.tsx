import type { ComponentProps } from 'react';
import styles from './Button.module.css';

interface ButtonProps extends ComponentProps<'button'> {
  /** "main": the one next step of a screen; "danger": loses something; "link": reads as text; "icon": a glyph alone. */
  look?: 'plain' | 'main' | 'danger' | 'link' | 'icon';
}

export function Button({ look = 'plain', className, type = 'button', ...rest }: ButtonProps) {
  return (
    <button
      type={type}
      className={[styles.button, styles[look], className].filter(Boolean).join(' ')}
      {...rest}
    />
  );
}
