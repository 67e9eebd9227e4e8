/*
 * Prices and starts the export of the clip selected in the Edit queue. Clip, preview, reframe and
 * settings go into a plan, the plan's job goes to the price hook, and price, balance and blockers
 * become the single action that the bar shows. A press on it leads to the export or to another try
 * at the price.
 */
import { useMemo } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { fmtDuration } from '../../lib/format/fmtDuration.ts';
import { EDIT_SPAN_BLOCK, EDIT_WORDS_LOADING_BLOCK, LENGTH_BLOCK } from '../../lib/jobs/exportFigures.ts';
import { planClipExport } from '../../lib/jobs/planClipExport.ts';
import { NOT_READABLE, UNREADABLE } from '../../lib/queue/unreadable.ts';
import { primaryAction } from '../../lib/runs/primaryAction.ts';
import { useAuth } from '../../store/account/useAuth.ts';
import { exportEditClip } from '../../store/editor/exportEditClip.ts';
import { selectedClip } from '../../store/editor/queue.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { usePreview } from '../../store/previews/usePreview.ts';
import { useReframe } from '../../store/previews/useReframe.ts';
import { AUTO_EDITING, useAutoEditRuns } from '../../store/words/useAutoEditRuns.ts';
import { ActionBar } from '../actions/ActionBar.tsx';
import { useExportOffer } from '../actions/useExportOffer.ts';
import { usePrice } from '../actions/usePrice.ts';
import { ScheduleButton } from '../social/ScheduleButton.tsx';
import { AutoEditButton } from './AutoEditButton.tsx';

const EXPLAIN =
  'Makes the finished video with your captions and framing burned in, and saves it to your output folder. A minute or two for a short clip.';

/**
 * Keyed by the block texts themselves, so the keys must be the same constants that the plan
 * reports. A block without an entry gets the general EXPLAIN text.
 */
const EXPLAIN_BLOCK: Readonly<Record<string, string>> = {
  [NOT_READABLE]: UNREADABLE,
  [EDIT_WORDS_LOADING_BLOCK]:
    'This cut comes from more than five minutes of the recording, so it is priced once its captions have loaded.',
  [EDIT_SPAN_BLOCK]:
    "This cut comes from more than five minutes of the recording, and its captions aren't loaded for all of it — they cover the first 10 minutes of a recording. Without them the export has to transcribe the whole stretch, which is capped at five minutes. Bring the pieces closer together and the price appears.",
  [LENGTH_BLOCK]: 'Edit exports are capped at five minutes. Trim this clip shorter and the price appears.',
};

export function EditActions() {
  const clip = useEditor(selectedClip);
  const id = clip?.id ?? '';
  const preview = usePreview(({ byClip }) => byClip[id]);
  const reframe = useReframe(({ byClip }) => byClip[id]);
  // The selector builds a new object at each call; useShallow compares its four values, so that
  // only a real change of one of them renders again and makes a new plan.
  const settings = useEditor(
    useShallow(({ speakerTracking, trackingMode, tighten, slowZoom }) => ({
      speakerTracking,
      trackingMode,
      tighten,
      slowZoom,
    })),
  );
  const isAutoEditing = useAutoEditRuns(({ running }) => id in running);
  const balance = useAuth((state) => state.balance);

  const plan = useMemo(
    () => clip && planClipExport({ clip, preview, reframe, settings }),
    [clip, preview, reframe, settings],
  );
  // A duration of exactly 0 is taken as an unreadable file and outranks whatever block the plan
  // reports.
  const block = clip?.durationSec === 0 ? NOT_READABLE : plan?.block;
  // A blocked plan passes null instead of its job, so no price is asked for an export that can't
  // start.
  const price = usePrice(plan && !block ? plan.job : null);
  // The first reason that applies wins: no clip, then a running auto-edit, then the block from
  // above. During an auto-edit the explanation is left out.
  const action = primaryAction({
    blocked: !plan ? 'Select a clip' : isAutoEditing ? AUTO_EDITING : block,
    costFailed: price.failed,
    // An Edit export is never free.
    offer: { label: 'Export', cost: price.cost || null },
    balance,
    explain: isAutoEditing ? null : (EXPLAIN_BLOCK[block ?? ''] ?? EXPLAIN),
  });
  const press = useExportOffer('edit', action, { onGo: () => void exportEditClip(), onRetry: price.retry });

  // A function, so the words are joined when the context is asked for and not at each render.
  // Until the preview is ready, the context has no transcript.
  const postContext = () => ({
    clipId: id,
    ...(preview?.status === 'ready' && { transcript: preview.words.map(({ word }) => word).join(' ') }),
  });

  return (
    <ActionBar estimate={plan && fmtDuration(plan.finishedSec)} action={action} onPress={press}>
      <ScheduleButton
        title="Schedule this clip to post itself to your connected accounts"
        context={clip && postContext}
      />
      <AutoEditButton />
    </ActionBar>
  );
}
