/*
 * Shows the font in force at one place of a look and lets the user replace it with a preset, a
 * catalogue font, an uploaded file or the inherited one. A preset or the inherited font is applied
 * at once and closes the panel. Catalogue fonts and uploads both run through one asynchronous
 * loader, which reports a font only while it is still wanted at that place. The panel's search
 * text, busy marker and error live here, while the chosen font itself is read from the editor
 * store.
 */
import { type KeyboardEvent, useRef, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { PRESET_FONTS } from '../../../shared/looks/presetFonts.ts';
import type { PresetFontKey } from '../../../shared/records/looks.ts';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { loadGoogleFont, loadUploadedFont, type PageFont } from '../../lib/fonts/fontRegistry.ts';
import { isTypingTarget } from '../../lib/keys/ignoredKeys.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { type FontPlace, fontAt, watchFont } from '../../store/projects/watchFont.ts';
import { Button } from '../controls/Button.tsx';
import { IconChevronDown, IconChevronUp } from '../controls/Icons.tsx';
import { TextField } from '../controls/TextField.tsx';
import { FontLabel } from './FontLabel.tsx';
import { FontList, type InheritedFont, useCatalogue } from './FontList.tsx';
import styles from './FontMenu.module.css';

/**
 * Stands in `busy` for an upload; during a catalogue download `busy` holds the family name
 * instead.
 */
const UPLOAD = 'upload';

interface FontMenuProps {
  place: FontPlace;
  onPreset(key: PresetFontKey): void;
  /** The font may have taken a while to come: `mode` is the one for whose look it was chosen. */
  onCustom(fontName: string, file: string, mode: ProjectMode): void;
  /**
   * Its label shows on the button when the place has neither a family nor a preset of its own.
   */
  inherit?: InheritedFont;
}

/** The preset fonts, the web-font catalogue and an upload, in a panel that opens below its button. */
export function FontMenu({ place, onPreset, onCustom, inherit }: FontMenuProps) {
  // Compared field by field, so an editor change that leaves this font's fields equal doesn't draw
  // the menu anew.
  const value = useEditor(useShallow((state) => fontAt(place, state)));
  const menu = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const [search, setSearch] = useState('');
  const [busy, setBusy] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);
  const families = useCatalogue(open);
  // A preset key that the table doesn't know is shown as the bare key. Without a preset this stays
  // empty, and the button falls through to the inherited label.
  const presetLabel = value.preset && (PRESET_FONTS[value.preset]?.label ?? value.preset);

  // Also empties the search, so the next opening starts with the whole list. The focus returns to
  // the button if it was inside the menu or on something that takes no typing.
  function close(): void {
    setOpen(false);
    setSearch('');
    const focused = document.activeElement;
    // A font may come while somebody types elsewhere, and the rest of that text would work as shortcuts.
    if (!isTypingTarget(focused) || menu.current?.contains(focused)) button.current?.focus();
  }

  // Ends in one of three ways: a wanted font is handed on and the panel closes; no font, or one no
  // longer wanted, changes nothing and leaves the panel open; a rejection shows `failure` in the
  // panel. The busy marker goes in each case.
  async function load(what: string, loader: () => Promise<PageFont | null>, failure: string): Promise<void> {
    setBusy(what);
    setError(null);
    // Mode and watch are both taken before the wait. Read afterwards, the mode could be another
    // one, and the font would land in the wrong look.
    const { mode } = useEditor.getState();
    const isWanted = watchFont(mode, place);
    try {
      const font = await loader();
      if (!font || !isWanted()) return;
      onCustom(font.fontName, font.file, mode);
      close();
    } catch {
      setError(failure);
    } finally {
      setBusy(null);
    }
  }

  function onKeyDown(event: KeyboardEvent): void {
    // An Escape that a control inside has already handled is left to it and doesn't close the
    // panel.
    if (!open || event.key !== 'Escape' || event.defaultPrevented) return;
    event.preventDefault();
    close();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only catches Escape from the controls inside.
    <div ref={menu} className={styles.menu} onKeyDown={onKeyDown}>
      <Button
        ref={button}
        className={styles.current}
        title="Choose a font"
        aria-expanded={open}
        onClick={() => (open ? close() : setOpen(true))}
      >
        <FontLabel label={value.family ?? presetLabel ?? inherit?.label ?? 'Anton'} {...value} />
        {open ? <IconChevronUp size={14} /> : <IconChevronDown size={14} />}
      </Button>
      {open && (
        <div className={styles.panel}>
          <TextField
            autoFocus
            placeholder="Search all Google Fonts…"
            title="Search all Google Fonts"
            aria-label="Search all Google Fonts"
            value={search}
            onChange={(event) => setSearch(event.target.value)}
          />
          {error && (
            <p role="alert" className={styles.error}>
              {error}
            </p>
          )}
          <button
            type="button"
            className={styles.upload}
            title="Upload your own font file (.ttf, .otf, .ttc)"
            disabled={busy !== null}
            onClick={() =>
              load(UPLOAD, loadUploadedFont, "Couldn't read that font file. Use a .ttf, .otf or .ttc.")
            }
          >
            <span aria-hidden="true">⬆&#xFE0E;</span>
            {busy === UPLOAD ? 'Importing…' : 'Upload font file…'}
          </button>
          <FontList
            // A new search starts at the top of its first page.
            key={search}
            families={families}
            search={search}
            value={value}
            busy={busy}
            inherit={
              inherit && {
                ...inherit,
                onSelect() {
                  inherit.onSelect();
                  close();
                },
              }
            }
            onPreset={(key) => {
              // A preset needs no loading, so it skips `load` and its busy state.
              onPreset(key);
              close();
            }}
            onFamily={(family) =>
              load(
                family,
                () => loadGoogleFont(family),
                `Couldn't load "${family}". Check your connection and try again.`,
              )
            }
          />
        </div>
      )}
    </div>
  );
}

/** The font menu of the editor's caption or title. */
export function FontPicker({ el }: { el: 'caption' | 'title' }) {
  // Only setters are taken, so no subscription is needed. The spread below passes font name, file
  // and mode on in that order.
  const { setFont, setGoogleFont } = useEditor.getState();
  return (
    <FontMenu
      place={{ el, field: 'font' }}
      onPreset={(key) => setFont(el, key)}
      onCustom={(...font) => setGoogleFont(el, ...font)}
    />
  );
}
