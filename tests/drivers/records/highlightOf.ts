import type { Highlight } from '../../../shared/records/clipsProject.ts';

/** A highlight as an analysis leaves it, titled after its id. */
export const highlightOf = (
  id: string,
  start: number,
  end: number,
  patch: Partial<Highlight> = {},
): Highlight => ({
  id,
  start,
  end,
  aiStart: start,
  aiEnd: end,
  score: 70,
  reason: '',
  title: id,
  status: 'pending',
  userEdited: false,
  startLine: null,
  endLine: null,
  ...patch,
});
