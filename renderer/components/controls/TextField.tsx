/*
 * Two text inputs with a common look; the caller's props are spread last, so a passed className
 * replaces the default one.
 */
import type { ComponentProps } from 'react';
import styles from './TextField.module.css';

export const TextField = (input: ComponentProps<'input'>) => (
  <input type="text" className={styles.field} spellCheck={false} autoComplete="off" {...input} />
);

export const TextArea = (area: ComponentProps<'textarea'>) => (
  <textarea className={styles.field} rows={2} spellCheck={false} {...area} />
);
