import { lumvex } from '../../../bridge/client.ts';
import { omitUndefined } from '../../../shared/general/omitUndefined.ts';
import { OpenRefused, type ProjectAdapter } from '../../lib/projects/projectAdapter.ts';
import { exportIsRunning } from '../../lib/projects/projectTexts.ts';
import { usePreview } from '../previews/usePreview.ts';
import { listSteps } from '../queue/listSteps.ts';
import { buildQueueSection, previewSlices, readQueueSection } from '../queue/queueSection.ts';
import type { NewBulkClip } from './bulkList.ts';
import { useBulk } from './useBulk.ts';

const bulk = useBulk.getState;

const refusal = (command: 'open' | 'new'): string | null =>
  bulk().running ? exportIsRunning('A Folder export', command) : null;

const savedFields = ({ name, durationSec, trim, wordEdits }: NewBulkClip) =>
  omitUndefined<Omit<NewBulkClip, 'path' | 'pieces'>>({ name, durationSec, trim, wordEdits });

export const bulkProject: ProjectAdapter = {
  stores: [useBulk, usePreview],
  hasWork: () => bulk().clips.length > 0,
  // Not the clips themselves, which change with every percent of an export.
  slices: () => bulk().clips.flatMap((clip) => [clip.path, clip.pieces, ...Object.values(savedFields(clip))]),
  arrivals: () => previewSlices(bulk().clips),
  build: (media) => buildQueueSection(bulk().clips, media, savedFields),
  async apply(section, opened) {
    const { clips, previews } = readQueueSection<NewBulkClip>(section, opened);
    const outputDir = await lumvex().outputDir();
    const running = refusal('open');
    if (running) throw new OpenRefused(running);
    const items = clips.map((clip) => ({
      ...savedFields(clip),
      path: clip.path,
      ...(clip.pieces && { pieces: clip.pieces }),
    }));
    bulk().reset();
    bulk().restoreClips(items, outputDir, previews);
  },
  reset: () => bulk().reset(),
  running: () => (bulk().running ? 'the Folder export' : null),
  refusal,
  chargedAgain: () => ' export.',
  // Its last video was removed, and an undo brings it back.
  isReopening: () => bulk().clips.length === 0 && listSteps.bulk.hasSteps(),
};
