import { type UIEvent, useEffect, useState } from 'react';
import { lumvex } from '../../../bridge/client.ts';
import { PRESET_FONTS } from '../../../shared/looks/presetFonts.ts';
import type { FontFamily } from '../../../shared/records/fonts.ts';
import type { PresetFontKey } from '../../../shared/records/looks.ts';
import type { FontValue } from '../../store/projects/watchFont.ts';
import { IconCheck } from '../controls/Icons.tsx';
import { FontLabel } from './FontLabel.tsx';
import styles from './FontMenu.module.css';

const PAGE = 60;
/** More rows are added when the list is scrolled this near to its end. */
const PAGE_AHEAD_PX = 120;

/** Fetched by the first menu that opens, and kept until the page reloads. */
let catalogue: readonly FontFamily[] | null = null;

/** The web-font service's families; null until they have arrived. It asks each time the menu opens, until then. */
export function useCatalogue(open: boolean): readonly FontFamily[] | null {
  const [families, setFamilies] = useState(catalogue);
  useEffect(() => {
    setFamilies(catalogue);
    if (!open || catalogue) return;
    lumvex()
      .listFonts()
      .then((fetched) => {
        catalogue = fetched;
        setFamilies(fetched);
      })
      // The preset fonts and uploads still work, and the next opening asks again.
      .catch(() => {});
  }, [open]);
  return families;
}

/** A first row that stands for having no font of one's own. */
export interface InheritedFont {
  label: string;
  selected: boolean;
  onSelect(): void;
}

interface FontListProps {
  families: readonly FontFamily[] | null;
  search: string;
  value: FontValue;
  inherit: InheritedFont | undefined;
  /** The family that is loading, or anything else while every row must wait. */
  busy: string | null;
  onPreset(key: PresetFontKey): void;
  onFamily(family: string): void;
}

export function FontList({ families, search, value, inherit, busy, onPreset, onFamily }: FontListProps) {
  const [limit, setLimit] = useState(PAGE);
  const wanted = search.trim().toLowerCase();
  const matches = (name: string) => name.toLowerCase().includes(wanted);
  const presets = (Object.keys(PRESET_FONTS) as PresetFontKey[]).filter((key) =>
    matches(PRESET_FONTS[key].label),
  );
  const found = families?.filter(({ family }) => matches(family)) ?? [];

  function onScroll({ currentTarget: list }: UIEvent): void {
    const isNearEnd = list.scrollHeight - list.scrollTop - list.clientHeight <= PAGE_AHEAD_PX;
    if (isNearEnd && found.length > limit) setLimit(limit + PAGE);
  }

  const row = (label: string, font: FontValue, selected: boolean, onClick: () => void) => (
    <button
      key={font.preset ?? label}
      type="button"
      title={label}
      aria-pressed={selected}
      disabled={busy !== null}
      onClick={onClick}
    >
      <FontLabel label={label} {...font} />
      {busy === font.family ? '…' : selected && <IconCheck size={14} />}
    </button>
  );

  return (
    <div className={styles.list} onScroll={onScroll}>
      {inherit && !wanted && row(inherit.label, {}, inherit.selected, inherit.onSelect)}
      {presets.length > 0 && <h4>Featured</h4>}
      {presets.map((preset) =>
        row(PRESET_FONTS[preset].label, { preset }, !value.family && preset === value.preset, () =>
          onPreset(preset),
        ),
      )}
      {found.length > 0 && <h4>Google Fonts</h4>}
      {!families && <p>Loading font list…</p>}
      {found
        .slice(0, limit)
        .map(({ family }) => row(family, { family }, family === value.family, () => onFamily(family)))}
      {wanted && found.length === 0 && !!families?.length && <p>No fonts match “{search}”.</p>}
    </div>
  );
}
