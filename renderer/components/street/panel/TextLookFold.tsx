/*
 * Offers the font, size and colours of either the caption or the title in a fold. Both folds share
 * the editor's selected element and channel, so opening one or picking a chip in it takes the
 * single colour picker over from the other.
 */
import { type ColourChannel, TITLE_CHANNELS } from '../../../lib/looks/colourChannels.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { FOLD, useFold } from '../../../store/shell/rememberedFlags.ts';
import { Fold } from '../../controls/Fold.tsx';
import { ChannelChips, SizeRow, type TextElementProps } from '../../inspector/TextSections.tsx';
import { ColorPicker } from '../../pickers/ColorPicker.tsx';
import { FontPicker } from '../../pickers/FontMenu.tsx';
import styles from './StreetPanel.module.css';

const CAPTION_CHANNELS: readonly ColourChannel[] = ['text', 'highlight', 'stroke', 'bg'];

/**
 * Keyed by element name; each entry has its own fold key, so the two open and close separately.
 */
const FOLDS = {
  caption: { key: FOLD.streetCaptionLook, sizeLabel: 'Caption size', channels: CAPTION_CHANNELS },
  title: { key: FOLD.streetTitleLook, sizeLabel: 'Title size', channels: TITLE_CHANNELS },
};

/** The font, size and colours of the caption or the title. The one colour picker goes to whichever is being styled. */
export function TextLookFold({ el }: TextElementProps) {
  const { key, sizeLabel, channels } = FOLDS[el];
  const [open, setOpen] = useFold(key);
  const isStyled = useEditor((state) => state.selectedEl === el);
  const channel = useEditor((state) => state.selectedChannel);

  function style(picked: ColourChannel): void {
    // The element is selected before the channel, so the channel is set with its owner already in
    // place.
    const { selectEl, selectChannel } = useEditor.getState();
    selectEl(el);
    selectChannel(picked);
  }

  function toggle(opens: boolean): void {
    // The selected channel may come from another element. One that this element lacks falls back
    // to 'text'. Closing leaves the selection alone.
    if (opens) style(channels.includes(channel) ? channel : 'text');
    setOpen(opens);
  }

  return (
    <Fold label="Font, size & colour" open={open} onToggle={toggle}>
      <div className={styles.stack}>
        <FontPicker el={el} />
        <SizeRow el={el} label={sizeLabel} />
        <ChannelChips el={el} channels={channels} selected={isStyled ? channel : null} onPick={style} />
        {isStyled && <ColorPicker el={el} />}
      </div>
    </Fold>
  );
}
