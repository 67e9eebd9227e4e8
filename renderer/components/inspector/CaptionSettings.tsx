/*
 * Stacks the settings of a caption: font, colour, stroke and box, then the karaoke, animation and
 * emoji groups, and the fold with the advanced rows. The shared sections get 'caption' as their
 * element and reach the store themselves.
 */
import { useEditor } from '../../store/editor/useEditor.ts';
import { Group } from '../controls/Group.tsx';
import { AnimPicker, EmojiChoice, KaraokeToggle } from '../style/CaptionControls.tsx';
import { MoreFold } from './MoreFold.tsx';
import { ColourSection, FontSection, StrokeAndBox } from './TextSections.tsx';

export function CaptionSettings() {
  // Each selector returns a single field, so other changes of the caption don't render this whole
  // stack again.
  const anim = useEditor((state) => state.caption.anim);
  const emojiOn = useEditor((state) => state.caption.emojiOn);
  const { setAnim, setEmojiOn } = useEditor.getState();
  return (
    <>
      <FontSection el="caption" />
      <ColourSection el="caption" />
      <StrokeAndBox el="caption" />
      <hr />
      <Group label="Karaoke highlight" action={<KaraokeToggle />} />
      <Group label="Animation">
        <AnimPicker value={anim} onChange={setAnim} />
      </Group>
      <Group label="Auto-emoji" title="Appends a keyword-matched emoji to caption lines">
        <EmojiChoice on={emojiOn} onChange={setEmojiOn} />
      </Group>
      <hr />
      <MoreFold el="caption" />
    </>
  );
}
