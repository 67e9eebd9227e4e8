/** What stands in place of, or beside, the Tighten choice. */
export interface TightenNote {
  hideChoice: boolean;
  note: string | null;
}

interface AutoEditable {
  autoEdited?: boolean;
}

/** Automatic editing makes its own cuts: Tighten is off for what went through it. */
export function tightenOverride(
  mode: string,
  { editClip, approved }: { editClip?: AutoEditable | null; approved?: readonly AutoEditable[] },
): TightenNote {
  if (mode === 'edit' && editClip?.autoEdited)
    return { hideChoice: true, note: "Auto-edit made this clip's cuts, so Tighten is off for it." };
  if (mode === 'clips' && approved?.some(({ autoEdited }) => autoEdited))
    return { hideChoice: false, note: 'Auto-edited clips export without Tighten.' };
  return { hideChoice: false, note: null };
}
