import { memo } from 'react';
import { placesItself, TEMPLATES } from '../../../../shared/looks/builtInLooks.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { CardGrid } from './CardBackdrop.tsx';
import { StyleCard, TitleCard } from './StyleCard.tsx';

// Memoised: the panels around them render on every move of a slider.

/** The built-in looks; a card restyles the caption and the title. */
export const TemplateGrid = memo(function TemplateGrid() {
  const style = useEditor((state) => state.style);
  const { applyPresetConfig } = useEditor.getState();
  return (
    <CardGrid label="Built-in looks">
      {TEMPLATES.map((preset) => (
        <StyleCard
          key={preset.name}
          preset={preset}
          selected={preset.name === style}
          onSelect={() =>
            applyPresetConfig(preset.config, { lookOnly: true, placement: placesItself(preset.name) })
          }
        />
      ))}
    </CardGrid>
  );
});

/** The built-in looks for the title alone. */
export const TitleLookGrid = memo(function TitleLookGrid() {
  const shown = useEditor((state) => state.titleLook ?? state.style);
  const { applyTitleLook } = useEditor.getState();
  return (
    <CardGrid label="Title looks">
      {TEMPLATES.map(({ name, config }) => (
        <TitleCard
          key={name}
          preset={{ name, config }}
          selected={name === shown}
          onSelect={() => applyTitleLook({ name, title: config.title, placement: placesItself(name) })}
        />
      ))}
    </CardGrid>
  );
});
