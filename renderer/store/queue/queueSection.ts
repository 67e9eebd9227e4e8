import { omitUndefined } from '../../../shared/general/omitUndefined.ts';
import { PROJECT_SECTION_VERSION } from '../../../shared/records/projectFile.ts';
import type { Span } from '../../../shared/records/time.ts';
import { type PiecedClip, savedPieceFields } from '../../lib/pieces/clipPieces.ts';
import type { MediaTable } from '../../lib/projects/mediaTable.ts';
import type { OpenedProject } from '../../lib/projects/projectAdapter.ts';
import { type KnownPreview, usePreview } from '../previews/usePreview.ts';
import { paidSince } from '../runs/paidTranscripts.ts';

type SavedPreview = Omit<KnownPreview, 'paid'> & { paid: Span | null };

/** Beside the video it holds whatever fields the mode keeps of a clip. */
interface SavedQueueClip {
  mediaId: string;
}

/** How a project file holds the clips of Edit or Folder. */
interface QueueSection {
  sectionVersion: typeof PROJECT_SECTION_VERSION;
  queue: SavedQueueClip[];
  previews: (SavedPreview | null)[];
}

type HeldClip = PiecedClip & { id: string; path: string };

function savedPreview(clipId: string): SavedPreview | null {
  const preview = usePreview.getState().byClip[clipId];
  if (preview?.status !== 'ready') return null;
  const { words, title, paid = null, verbatim, fillerWords } = preview;
  return omitUndefined<SavedPreview>({
    words,
    title,
    paid,
    verbatim: verbatim || paid ? true : undefined,
    fillerWords,
  });
}

export const previewSlices = (clips: readonly { id: string }[]): unknown[] => {
  const { byClip } = usePreview.getState();
  return clips.map(({ id }) => byClip[id]);
};

/** `fieldsOf`: what the mode keeps of a clip besides its video and its pieces. */
export function buildQueueSection<Clip extends HeldClip>(
  clips: readonly Clip[],
  media: MediaTable,
  fieldsOf: (clip: Clip) => object,
): QueueSection | null {
  if (clips.length === 0) return null;
  return {
    sectionVersion: PROJECT_SECTION_VERSION,
    queue: clips.map((clip) => ({
      ...fieldsOf(clip),
      ...savedPieceFields(clip),
      mediaId: media.add(clip.path),
    })),
    previews: clips.map(({ id }) => savedPreview(id)),
  };
}

/** The clips at the places where their videos were found. Another account gets the words, but hasn't paid for them. */
export function readQueueSection<Clip>(
  section: unknown,
  { paths, ownerMatches }: OpenedProject,
): { clips: Clip[]; previews: (KnownPreview | null)[] } {
  const { queue, previews } = section as QueueSection;
  const clips = queue.map(({ mediaId, ...clip }) => {
    const path = paths.get(mediaId);
    if (!path) throw new Error('A video of this project was not located');
    return { ...clip, path } as Clip;
  });
  const known = (preview: SavedPreview | null): KnownPreview | null => {
    if (!preview) return null;
    const { paid: told, ...rest } = preview;
    const paid = (ownerMatches && told) || paidSince(rest.words);
    return { ...rest, ...(told && { verbatim: true }), ...(paid && { paid }) };
  };
  return { clips, previews: previews.map(known) };
}
