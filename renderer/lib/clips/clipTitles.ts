import type { ClipMetadata } from '../../../shared/records/clipsProject.ts';
import type { TitleLook } from '../../../shared/records/looks.ts';

/** The title of an exported highlight: its own as if the user had typed it, else the editor's. */
export function exportTitle(highlightTitle: string, title: TitleLook): TitleLook {
  const text = highlightTitle.trim();
  return text ? { ...title, mode: 'user', text } : title;
}

/** What is copied as a clip's caption. */
export const captionText = ({ title, transcript }: Pick<ClipMetadata, 'title' | 'transcript'>): string =>
  title.trim() || transcript.trim();
