import { FOLD, useFold } from '../../store/shell/rememberedFlags.ts';
import { Fold } from '../controls/Fold.tsx';
import { LookControls } from './LookControls.tsx';
import type { TextElementProps } from './TextSections.tsx';

/** The advanced rows of a caption's or title's look, behind one fold that both share. */
export function MoreFold({ el }: TextElementProps) {
  const [open, setOpen] = useFold(FOLD.overlayMore);
  return (
    <Fold label="More" open={open} onToggle={setOpen}>
      <LookControls el={el} />
    </Fold>
  );
}
