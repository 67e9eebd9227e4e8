import type { Highlight } from '../../../shared/records/clipsProject.ts';
import type { TitleLook } from '../../../shared/records/looks.ts';
import { type LaneBlock, spanBlock } from '../timeline/laneBlocks.ts';
import { NO_TITLE, videoTitle } from './clipTitles.ts';
import { liveHighlightsOf } from './highlights.ts';

/** The lane of the titles that the highlights are exported with. */
export const clipsTitleRow = (
  highlights: readonly Highlight[],
  selectedId: string | null,
  shared: TitleLook,
) => ({
  label: shared.enabled ? 'Title' : 'Title off',
  blocks: liveHighlightsOf(highlights).map(
    ({ id, start, end, title }): LaneBlock => ({
      ...spanBlock(id, start, end, videoTitle(title, shared).text?.trim() || NO_TITLE),
      dim: !shared.enabled,
      selected: id === selectedId,
    }),
  ),
});
