import { FOLD, useFold } from '../../store/shell/rememberedFlags.ts';
import styles from './Inspector.module.css';
import { LookControls } from './LookControls.tsx';
import type { TextElementProps } from './TextSections.tsx';

/** The advanced rows of a caption's or title's look, behind one fold that both share. */
export function MoreFold({ el }: TextElementProps) {
  const [open, setOpen] = useFold(FOLD.overlayMore);
  return (
    <>
      <button type="button" className={styles.fold} aria-expanded={open} onClick={() => setOpen(!open)}>
        <span aria-hidden="true">{open ? '▾' : '▸'}</span>
        More
      </button>
      {open && <LookControls el={el} />}
    </>
  );
}
