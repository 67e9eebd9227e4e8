import { useMemo } from 'react';
import type { CaptionPhrase } from '../../../../shared/records/overlays.ts';
import { captionBlocks } from '../../../lib/timeline/laneBlocks.ts';
import { useDock } from '../dockContext.ts';
import { TextLane } from './TextLane.tsx';

interface CaptionLaneProps {
  /** In the seconds of the dock's timeline. */
  phrases: readonly CaptionPhrase[];
  /** The first word of the caption that was picked, in the same seconds. */
  onPickWord(start: number, end: number | undefined): void;
}

export function CaptionLane({ phrases, onPickWord }: CaptionLaneProps) {
  const { seek } = useDock();
  const blocks = useMemo(() => captionBlocks(phrases), [phrases]);
  return (
    <TextLane
      label="Captions"
      tone="caption"
      blocks={blocks}
      emptyText="No captions"
      onPick={({ start, wordStart, wordEnd }) => {
        seek(start);
        onPickWord(wordStart, wordEnd);
      }}
    />
  );
}
