/*
 * Gathers what the timeline dock shows of the clip on stage into one plain object, for edit or
 * bulk mode. Both stores are read on each render, because hooks must run in the same order, and
 * `mode` then picks one side's values. The spans come from a plain call on that mode's playback,
 * so it is the store subscriptions made before it that bring a fresh render.
 */
import { selectedBulkClip } from '../../lib/folder/bulkClip.ts';
import type { MasterSpan } from '../../lib/pieces/pieces.ts';
import { spansDuration } from '../../lib/pieces/pieces.ts';
import type { PieceTarget } from '../../lib/pieces/pieceTarget.ts';
import { type DockStatus, editDockState, folderDockState } from '../../lib/timeline/dockState.ts';
import { windowCacheKey } from '../../lib/timeline/rememberedViews.ts';
import { editPlayback } from '../../store/editor/editMode.ts';
import { editPieceTarget } from '../../store/editor/pieceTarget.ts';
import { selectedClip } from '../../store/editor/queue.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { bulkPieceTarget, bulkPlayback } from '../../store/folder/bulkMode.ts';
import { useBulk } from '../../store/folder/useBulk.ts';
import { usePreview } from '../../store/previews/usePreview.ts';

/** What the dock shows of the clip on stage. */
export interface DockClip {
  /**
   * Empty without a clip, as `name` is.
   */
  path: string;
  name: string;
  spans: readonly MasterSpan[];
  /** The finished length. */
  durationSec: number;
  /**
   * Made from the mode, the path and the clip's own length, not from `durationSec` above, which is
   * the sum of the spans.
   */
  cacheKey: string;
  status: DockStatus;
  /** Null without a clip. */
  target: PieceTarget | null;
  selectedPieceId: string | null;
}

export function useDockClip(mode: 'edit' | 'bulk'): DockClip {
  const isEdit = mode === 'edit';
  const editClip = useEditor(selectedClip);
  const folderClip = useBulk(selectedBulkClip);
  const clip = isEdit ? editClip : folderClip;
  // Its words decide what is cut.
  usePreview((state) => clip && state.byClip[clip.id]);
  const editPieceId = useEditor((state) => state.selectedPieceId);
  const folderPieceId = useBulk((state) => state.selectedPieceId);
  // Picks the playback object first, then calls `spans()` on it, so the method keeps its `this`.
  const spans = (isEdit ? editPlayback : bulkPlayback).spans();
  return {
    path: clip?.path ?? '',
    name: clip?.name ?? '',
    spans,
    durationSec: spansDuration(spans),
    cacheKey: windowCacheKey({ mode, source: clip?.path ?? null, durationSec: clip?.durationSec ?? 0 }),
    status: isEdit ? editDockState(clip) : folderDockState(clip),
    target: clip && (isEdit ? editPieceTarget : bulkPieceTarget)(clip.id),
    selectedPieceId: isEdit ? editPieceId : folderPieceId,
  };
}
