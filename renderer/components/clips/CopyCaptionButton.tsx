import { useEffect, useState } from 'react';
import { captionText } from '../../lib/clips/clipTitles.ts';
import { highlightById, metadataOf } from '../../store/clips/selectors.ts';
import { useClips } from '../../store/clips/useClips.ts';
import { Button } from '../controls/Button.tsx';
import { IconCheck, IconCopy } from '../controls/Icons.tsx';

const COPIED_MS = 1600;

/** Copies a highlight's title, or what is said in it when it has none. */
export function CopyCaptionButton({ highlightId }: { highlightId: string }) {
  const [copied, setCopied] = useState(false);
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [copied]);

  function copy(): void {
    const state = useClips.getState();
    const highlight = highlightById(state, highlightId);
    const text = highlight && captionText(metadataOf(state, highlight));
    if (!text) return;
    navigator.clipboard.writeText(text).then(
      () => setCopied(true),
      () => {},
    );
  }

  return (
    <Button look="icon" aria-label="Copy caption" title={copied ? 'Copied' : 'Copy caption'} onClick={copy}>
      {copied ? <IconCheck size={14} /> : <IconCopy size={14} />}
    </Button>
  );
}
