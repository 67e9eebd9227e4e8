import { useEffect, useState } from 'react';
import '../../../shared/looks/looks.css';
import { loadFontPreview, previewFamily } from '../../lib/fonts/fontRegistry.ts';
import styles from './FontMenu.module.css';

interface FontLabelProps {
  label: string;
  family?: string | undefined;
  preset?: string | undefined;
}

/** A font's name in its own face, once that has loaded. */
export function FontLabel({ label, family, preset }: FontLabelProps) {
  const [previewed, setPreviewed] = useState<string | null>(null);
  useEffect(() => {
    if (!family) return;
    let isWanted = true;
    void loadFontPreview(family).then((loaded) => isWanted && loaded && setPreviewed(family));
    return () => {
      isWanted = false;
    };
  }, [family]);
  // An uploaded font has no preview face, but the page knows the whole font.
  const faces = family && [family === previewed && previewFamily(family), family].filter(Boolean);
  return (
    <span
      className={preset && !family ? `${styles.label} font-${preset}` : styles.label}
      style={faces ? { fontFamily: `${faces.map((face) => JSON.stringify(face))}, var(--font)` } : undefined}
    >
      {label}
    </span>
  );
}
